import { deployment } from '#common/deployment'
import { relayed } from '#common/relay'
import type { ExamItem, ExamQuestion } from '#common/school/exam'
import { thisWindow } from '../../class-window/open-windows'
import { createOfflineStore } from '../../shell/services/offline-store'

/** The paper on the student's table. */
export interface ExamPaper {
  /** Id of the lesson that it belongs to. */
  lesson: number | null
  student: number | undefined
  /** Who has sent it: "t-" and the teacher's number. */
  teacher: string
  /** Of the message that brought it. */
  sequenceNumber: number | undefined
  visible: boolean
  /** Null: not loaded yet. */
  questions: ExamQuestion[] | null
  items: ExamItem[]
  /** Moments in milliseconds; `finished` is null until the answers have been handed in. */
  begun: number
  finished: number | null
}

/** With the window that it was open in last. */
interface KeptPaper extends ExamPaper {
  window: string
}

const store = createOfflineStore('examPaper')
const key = 'paper'

/** Outlives a reload, also after the class: until it is handed in, the answers are nowhere else. */
export const keptPaper = {
  read: () => store.getItem<KeptPaper>(key),
  /** The page watches its paper, and the store takes plain records only. */
  write: async (paper: ExamPaper) =>
    store.setItem(key, { ...JSON.parse(JSON.stringify(paper)), window: await thisWindow() }),
  /** In another window it goes on. */
  async forget(): Promise<void> {
    if ((await keptPaper.read())?.window === (await thisWindow())) await store.removeItem(key)
  },
}

const patience = 30_000

/** The newest questions. They are for everybody, so the request says nothing of the student. */
export async function loadQuestions(): Promise<ExamQuestion[]> {
  // Spelled so by the server that has the file.
  const address = relayed(`${deployment().examFiles}/Api/quesstion.json?${Date.now()}`)
  const reply = await fetch(address, { signal: AbortSignal.timeout(patience) })
  if (!reply.ok) throw new Error(`exam paper: ${reply.status}`)
  return reply.json()
}
