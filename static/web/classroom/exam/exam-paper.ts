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
/** Brother and sister may both have one. */
const keyOf = (student: number | undefined) => `paper ${student}`

/** Outlives a reload, also after the class: until it is handed in, the answers are nowhere else. */
export const keptPaper = {
  read: (student: number | undefined) => store.getItem<KeptPaper>(keyOf(student)),
  /** The page watches its paper, and the store takes plain records only. */
  write: async (paper: ExamPaper) =>
    store.setItem(keyOf(paper.student), {
      ...JSON.parse(JSON.stringify(paper)),
      window: await thisWindow(),
    }),
  /** In another window it goes on. */
  async forget({ student }: ExamPaper): Promise<void> {
    if ((await keptPaper.read(student))?.window === (await thisWindow()))
      await store.removeItem(keyOf(student))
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
