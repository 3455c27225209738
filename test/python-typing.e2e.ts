import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { KeyInput, Page } from 'puppeteer-core'
import { waitFor } from '#test/harness/app'
import { add, openWorkspace, write } from '#test/harness/python'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** What beginners write, most lines ending in a word that the editor could complete. */
const program = `
import time
import random
import math as m
from random import randint
# 我的第一个程序
# it's my game
name = "小明"
age = 10
height = 1.4
is_ok = True
done = False
nothing = None
a = b = 0
a, b = 1, 2
a += 1
total = a + b * 2 - 3 / 4
word = 'don\\'t'
long = "第一行\\n第二行"
print(name)
print("你好，世界！")
print("a", end="")
print(f"{name}今年{age}岁")
print("总数是%d" % total)
print(a, b, sep="-")
print()
text = input("你叫什么名字？")
number = int("5")
n = float(number)
colors = ["red", "green", "蓝色"]
colors.append("black")
colors[0] = "white"
point = (3, 4)
ages = {"小明": 10, "小红": 9}
ages["小刚"] = 8
letters = set("abc")
part = colors[1:]
copy = [x * x for x in range(5)]
if age > 8:
    print("大孩子")
elif age == 8:
    print("八岁")
else:
    print("小孩子")
if a > 1 and b < 3 or not done:
    pass
if name in ages:
    print(ages[name])
for i in range(3):
    print(i)
for color in colors:
    if color == "red":
        continue
    print(color)
for i in range(1, 10, 2):
    for j in range(i):
        print("*", end=" ")
    print()
while a < 5:
    a = a + 1
    if a == 4:
        break
else:
    print("完")
def hello():
    print("hello")
def add(x, y=1):
    return x + y
def area(r):
    """圆的面积"""
    return 3.14 * r ** 2
hello()
result = add(2, 3)
print(add(result))
double = lambda x: x * 2
try:
    number = int("五")
except ValueError as e:
    print("错了", e)
finally:
    print("好了")
class Cat:
    def __init__(self, name):
        self.name = name
    def say(self):
        print(self.name + "：喵")
cat = Cat("花花")
cat.say()
with open("a.txt", "w") as f:
    f.write("好")
assert a == 4
del a
time.sleep(0.1)
print(random.choice(colors))
print(m.pi)
i
`.trim()

const talk = `
import time
for letter in "你好！":
    print(letter, end="", flush=True)
    time.sleep(0.2)
age = input("\\n几岁?")
time.sleep(0.5)
input("叫什么?")
print("KeyError line 1", "很" * 400, end="长\\n")
for part in range(0, 101, 50):
    print(f"\\r{part}%", end="", flush=True)
print()
int(age)`.trim()

const press = (page: Page, key: KeyInput, times = 1) =>
  Promise.all(Array.from({ length: times }, () => page.keyboard.press(key)))

const middle = (page: Page, selector: string) =>
  page.$eval(selector, element => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return [x + width / 2, y + height / 2] as const
  })

/** Types as a child does: key by key, with Enter, and Backspace where the editor has indented too far. */
async function type(page: Page, text: string, slips = false): Promise<void> {
  let indented = 0
  for (const [index, line] of text.split('\n').entries()) {
    const indent = Math.max(0, line.search(/\S/))
    for (; indented > indent; indented -= 4) await page.keyboard.press('Backspace')
    const letters = [...line.slice(indented)]
    // One key after the other, without waiting for each.
    const put = (some: string[]) => Promise.all(some.map(letter => page.keyboard.type(letter)))
    const middle = letters.length >> 1
    if (slips && index % 2 && middle > 3) {
      // One in the middle was forgotten.
      await put(letters.toSpliced(middle, 1))
      await press(page, 'ArrowLeft', letters.length - middle - 1)
      await put([letters[middle]!])
      await press(page, 'End')
    } else await put(letters)
    await page.keyboard.press('Enter')
    indented = indent
    if (/[:([{]$/.test(line)) indented += 4
    else if (/^ +(pass|break|continue)$/.test(line)) indented -= 4
  }
}

test('programs that children write run as they were typed', async ({ app }) => {
  const page = await openWorkspace(app)
  const file = join(app.folder, 'pyMaterial/Project/newFile.py')
  for (const program of readFileSync('test/typed-programs.py', 'utf8').trim().split('\n# ----\n')) {
    await write(page, ' ')
    await page.keyboard.press('Backspace')
    await type(page, program, true)
    await expect.poll(() => readFileSync(file, 'utf8').trimEnd()).toBe(program)
    await click(page, '运行')
    await sees(page, '程序运行结束')
  }
  expect(app.errors).toEqual([])
})

test('what a child types is what stands there', async ({ app }) => {
  const page = await openWorkspace(app)
  const stands = (text: string, file = 'newFile.py') =>
    expect.poll(() => readFileSync(join(app.folder, 'pyMaterial/Project', file), 'utf8')).toBe(text)
  await write(page, ' ')
  await page.keyboard.press('Backspace')
  await type(page, program)
  await stands(`${program}\n`)

  // After a press, and one too many, the child types on. No key lets a letter take the place of the next one.
  await write(page, 'ab')
  await page.locator('[title="撤销"]').click()
  await page.waitForSelector('[title="恢复"]:enabled')
  for (const _ of [1, 2]) await page.mouse.click(...(await middle(page, '[title="恢复"]')))
  await press(page, 'Home')
  await press(page, 'Insert')
  await page.keyboard.type('1')
  await stands('1ab')

  // Quotes that were copied from a text are marked where the program needs its own.
  await write(page, 'print(“a”)\nprint("“a”")')
  const marked = () => page.$$eval('.ace_wide', signs => signs.map(({ textContent }) => textContent))
  await expect.poll(marked).toEqual(['“', '”'])

  // Only a word that the child has chosen takes the place of its own.
  await write(page, 'pri')
  await page.keyboard.type('n')
  // The child reads the list before it chooses. One that came late would be without the choice again.
  await waitFor('the word', async () => {
    await new Promise(done => setTimeout(done, 1000))
    await page.keyboard.press('ArrowDown')
    await new Promise(done => setTimeout(done, 500))
    return page.evaluate(() => document.querySelector('.ace_autocomplete .ace_selected')?.checkVisibility())
  })
  for (const key of ['Enter', 'Enter'] as const) await page.keyboard.press(key)
  await page.keyboard.type('print')
  await stands('print\nprint')

  for (const key of ['l', ',', 'h'] as const) {
    await page.keyboard.down('Control')
    await page.keyboard.press(key)
    await page.keyboard.up('Control')
  }
  await page.keyboard.type('print')
  await page.locator('[placeholder="替换成"]').fill('input')
  await picture(page, 'python-replace')
  await click(page, '全部替换', '.ace_searchbtn')
  await stands('input\ninput')

  // Tab makes a whole of the words that begin one, and nothing of others.
  for (const word of ['if', 'for', 'while', 'def', 'class', 'try']) {
    await write(page, word)
    await page.keyboard.press('Tab')
    await page.waitForFunction(() => document.querySelector('.ace_content')?.textContent?.includes(':'))
    await click(page, '运行')
    await sees(page, '程序运行结束')
  }
  await write(page, 'turtle.')
  await page.keyboard.press('Tab')
  await stands('turtle. ')
  expect(app.errors).toEqual([])

  // A program prints as in a terminal, whatever the pieces in which its output comes.
  await write(page, talk)
  await click(page, '运行')
  const prints = (text: string) =>
    page.waitForFunction(
      wanted => {
        const output = document.querySelector<HTMLElement>('.output')?.innerText.trimEnd()
        // Each version of Python draws its own arrows below the line.
        return output?.replace(/Traceback[\s\S]+ValueError.+/, 'Traceback') === wanted
      },
      { polling: 100 },
      text,
    )
  await prints('你好！\n几岁?')
  await page.keyboard.type('八')
  await page.keyboard.press('Enter')
  // Whoever knows the next question answers before it is asked.
  await page.keyboard.type('小明')
  await prints('你好！\n几岁?八\n叫什么?')
  await page.keyboard.press('Enter')
  await prints(
    [
      '你好！',
      '几岁?八',
      '叫什么?小明',
      `KeyError line 1 ${'很'.repeat(400)}长`,
      '100%',
      'Traceback',
      '无效参数',
      '报错位置大概出现在运行文件的12行',
    ].join('\n'),
  )
  await picture(page, 'python-prints')
  await click(page, '文件')
  await click(page, '新建')
  await click(page, '确定')
  await sees(page, '点击按钮查看作品效果')

  // The next words belong to what the child has just begun.
  await page.waitForSelector('.code.ace_focus:not(.read-only)')
  await page.keyboard.type('a = 1')
  await add(page, '添加文件', 'game', 'game.py')
  await page.waitForSelector('.code.ace_focus:not(.read-only)')
  await page.keyboard.type('b = 2')
  await stands('b = 2', 'game.py')
  await stands('a = 1')
})
