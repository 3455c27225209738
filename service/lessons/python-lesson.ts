/*
 * Keeps short Python programs in a table and builds from it a course's samples, a homework and the
 * project archives. Course and homework hold only an address with the program's key, and
 * packPython makes the archive for such a key. Renaming a key therefore means changing the calls
 * that use it as well.
 */
import { strToU8, zipSync } from 'fflate'
import type { Course, PythonSample, Question } from '#common/school/lesson'
import { coverAddress, filmAddress } from '../media/covers'
import { questionPicture } from './question-pictures'

/** The lesson's projects by the names of their files, each with one program. */
const programs: Record<string, [title: string, program: string]> = {
  hello: [
    '和电脑打招呼',
    `name = input('你叫什么名字？')
print('你好，' + name + '！')
`,
  ],
  maze: [
    '迷宫',
    `# 帮小猫走到星星那里：把 steps 里的方向补完整
steps = '右右下'

maze = [
    '#######',
    '#   # #',
    '### # #',
    '#     #',
    '# ###*#',
    '#######',
]
moves = {'上': (-1, 0), '下': (1, 0), '左': (0, -1), '右': (0, 1)}
row, column = 1, 1
for step in steps:
    down, right = moves[step]
    if maze[row + down][column + right] == '#':
        print(step, '哎呀，撞墙了！')
        break
    row += down
    column += right
    print(step, '走到了第', row, '行第', column, '列')
if maze[row][column] == '*':
    print('找到星星啦！')
`,
  ],
  guess: [
    '猜数字',
    `import random

number = random.randint(1, 20)
guess = 0
while guess != number:
    guess = int(input('猜一个 1 到 20 的数字：'))
    if guess > number:
        print('大了一点')
print('猜对啦！')
`,
  ],
  lock: [
    '密码锁',
    `password = '1234'
guess = input('请输入密码：')
if guess == password:
    print('门开了！')
`,
  ],
}

const address = (name: string) => `/lessons/samples/${name}.csp`

/** The file of a Python project, packed as the editor packs a child's. */
export function packPython(name: string): Uint8Array | undefined {
  // Only own keys count: a name like "constructor" is inherited by plain objects and would
  // otherwise pass as an entry. Unknown names give undefined.
  if (!Object.hasOwn(programs, name)) return
  const [projectName, program] = programs[name]!
  const file = `${name}.py`
  const openFiles = [{ fileName: file, relativeRoute: file, select: true }]
  // For hello the archive holds Project/hello.py and a configuration that lists hello.py, without
  // the folder, as the selected open file.
  return zipSync({
    'Project/.pyConf': strToU8(JSON.stringify({ projectName, openFiles })),
    [`Project/${file}`]: strToU8(program),
  })
}

/**
 * The file must be a key of the table, or reading its title throws. A page without picture lines
 * gets no pic_text at all.
 */
function sample(id: number, file: string, ...pages: [text: string, picture?: string[]][]): PythonSample {
  return {
    id,
    name: programs[file]![0],
    project_url: address(file),
    project_file_name: `${file}.csp`,
    subs: pages.map(([text_text, lines]) => ({
      text_text,
      ...(lines && { pic_text: questionPicture('任务', ...lines) }),
    })),
  }
}

/** What the lesson gives to do afterwards. */
export const pythonHomework = {
  id: 3019,
  course: 301,
  name: programs.lock![0],
  scratch_url: address('lock'),
  description: '给密码锁装上警报',
  op_intro:
    '1. 运行程序，试试密码 1234。\n2. 输错的时候，让电脑说“密码不对”。\n3. 挑战：输错三次，就响起警报。',
  prompt: questionPicture('任务', '密码输错了，', '让电脑说出来'),
  cover_url: coverAddress('homework', 3019, programs.lock![0]),
  video_url: filmAddress(programs.lock![0]),
}

/** The chapters, tasks and questions of a Python lesson. */
export function asPythonLesson(course: Course): Course {
  // Samples take 1 to 3 and questions 5 to 7, so the two never share an id: course 301 has samples
  // 3011 to 3013 and questions 3015 to 3017.
  const id = (index: number) => course.id * 10 + index
  const samples = [
    sample(id(1), 'hello', ['运行程序，告诉电脑你的名字。'], ['再加一行，让电脑问你几岁了。']),
    sample(
      id(2),
      'maze',
      ['小猫要从左上角走到星星那里。', ['把方向补完整，', '带小猫走到星星那里']],
      ['在 steps 里写上 上、下、左、右，运行看看小猫走到了哪里。'],
    ),
    sample(id(3), 'guess', ['程序只会说“大了一点”。猜小了的时候，也让它告诉你吧！']),
  ]
  // One time for each sample, in the same order; a further sample needs a further time here, or
  // its pause has none.
  const pauses = ['00:04', '00:09', '00:14']
  // Each sample gets one question that opens it: question 3015 leads to sample 3011.
  const questions = samples.map(
    (task, index): Question => ({
      id: id(5 + index),
      location: 'VIDEO',
      type: 'FREESTYLE',
      content: { sample_id: task.id },
    }),
  )
  const steps = (...list: [name: string, second: number][]) =>
    list.map(([name, relation_video_time]) => ({ name, relation_video_time }))
  return {
    ...course,
    python_directorys: [
      { name: '认识输入和输出', subs: steps(['让电脑说话', 1], ['记住你的名字', 4]) },
      { name: '走出迷宫', subs: steps(['看懂方向', 6], ['一步一步走', 9]) },
      { name: '猜数字游戏', subs: steps(['电脑想一个数', 11], ['猜到为止', 14]) },
    ],
    python_sample_pythons: samples,
    questions,
    videos: course.videos?.map(video => ({
      ...video,
      cover_url: course.cover_url,
      pauses: questions.map((question, index) => ({ pause_time: pauses[index]!, question_id: question.id })),
    })),
  }
}
