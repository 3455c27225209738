import type { KnowledgePoint, Observation } from '#common/school/after-class'

type Points = Record<string, number>

/** What a teacher can tick, with its points; `start` is what a field counts without any. The texts are the service's. */
const evaluateTable: Record<string, { start: number; options: Points }> = {
  纪律: {
    start: 0,
    options: {
      课前准备完善: 1,
      没有吃东西: 1,
      没有擅自离开座位: 1,
      没有与家庭成员做无谓交谈: 1,
      没有迟到早退: 1,
    },
  },
  互动: {
    start: 0,
    options: {
      希望回答问题更积极: 1,
      及时回应老师的提问: 1,
      主动向老师问好: 1,
      '主动发现新问题，与老师交流': 1,
      遇到问题主动提问: 1,
    },
  },
  专注度: {
    start: 1,
    options: { 没有打开其他网页: 1, 未做与课堂无关的事: 1, 明确任务内容: 1, 不被其他事情所吸引: 1 },
  },
  任务完成情况: {
    start: 0,
    options: { 首次独立完成: 5, 回看视频独立完成: 4, 老师讲解后完成: 3, 跟随老师引导完成: 2 },
  },
  对电脑的操作: { start: 1, options: { 能使用鼠标完成任务: 2, 通晓塔沃米优学习平台的操作: 2 } },
}

const rows = [
  { title: '课堂专注度', fields: ['专注度', '纪律'] },
  { title: '课堂互动', fields: ['任务完成情况', '互动'] },
  { title: '对电脑的操作', fields: ['对电脑的操作'] },
]

const completion = evaluateTable.任务完成情况!.options

interface Ability {
  name: string
  /** Of each group the best option counts that was ticked: points go from the highest down. */
  groups: Points[]
  /** What the mean of the knowledge points adds. */
  share?: number
}

const abilityTable: Ability[] = [
  {
    name: '独立思考',
    groups: [
      completion,
      { '主动发现新问题，与老师交流': 5, 遇到问题主动提问: 4, 明确任务内容: 3, 及时回应老师的提问: 2 },
    ],
  },
  {
    name: '动手操作',
    groups: [{ 通晓塔沃米优学习平台的操作: 5, 能使用鼠标完成任务: 3, 课前准备完善: 1 }, completion],
  },
  { name: '知识掌握', groups: [completion, { 通晓塔沃米优学习平台的操作: 1 }], share: 0.8 },
  {
    name: '归纳总结',
    groups: [
      { 首次独立完成: 3, 回看视频独立完成: 2 },
      { 遇到问题主动提问: 3, 及时回应老师的提问: 2 },
      { 明确任务内容: 1 },
    ],
    share: 0.6,
  },
  {
    name: '探索求知',
    groups: [
      {
        '主动发现新问题，与老师交流': 5,
        遇到问题主动提问: 4,
        明确任务内容: 3,
        通晓塔沃米优学习平台的操作: 2,
      },
      completion,
    ],
  },
]

export const abilityNames = abilityTable.map(({ name }) => name)
/** What students reach on the average, in the same order. */
export const averageLine = [6, 5, 6, 5, 5]

export interface ProgressRow {
  title: string
  content: string
  /** In percent. */
  progress: number
}

function barValue(score: number): number {
  if (score >= 4) return 100
  return score > 2 ? 80 : 40
}

export function behaviourRows(observations?: Observation[] | null): ProgressRow[] {
  return rows.map(({ title, fields }) => {
    const seen = (observations ?? []).filter(({ name }) => fields.includes(name))
    const start = fields.reduce((sum, field) => sum + evaluateTable[field]!.start, 0)
    const sum = seen.reduce(
      (total, { name, tags }) =>
        (tags ?? []).reduce((points, tag) => points + (evaluateTable[name]!.options[tag] ?? 0), total),
      start,
    )
    return {
      title,
      content: seen.flatMap(({ tags }) => tags ?? []).join('，'),
      progress: barValue(sum / fields.length),
    }
  })
}

/** Spelled so by the service, which has two names for most. */
const pointTypes: Record<string, string> = {
  BIANCHENG: '编程知识点',
  programming: '编程知识点',
  SHUXUE: '数学知识点',
  math: '数学知识点',
  BAIKE: '百科知识点',
  ency: '百科知识点',
  logic: '逻辑知识点',
}

export function knowledgeRows(points: KnowledgePoint[]): ProgressRow[] {
  return points.map(({ type, name, score = 0, remark = '' }) => ({
    title: `${pointTypes[type] ?? '知识点'}:${name}`,
    content: remark,
    progress: barValue(score),
  }))
}

/** In the order of `abilityNames`; none without observations. */
export function abilityValues(
  observations?: Observation[] | null,
  knowledge?: KnowledgePoint[] | null,
): number[] {
  if (!observations) return []
  const points = knowledge ?? []
  const ticked = observations.flatMap(({ tags }) => tags ?? [])
  const mean = points.reduce((sum, { score = 0 }) => sum + score, 0) / (points.length || 1)
  return abilityTable.map(({ groups, share = 0 }) =>
    groups.reduce((sum, group) => {
      const best = Object.keys(group).find(option => ticked.includes(option))
      return sum + (best ? group[best]! : 0)
    }, share * mean),
  )
}
