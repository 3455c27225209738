import { deployment } from '#common/deployment'
import { relayed } from '#common/relay'
import type { ExamItem, ExamQuestion } from '#common/school/exam'
import { offlineStore } from '../../shell/services/offline-store'

/** The paper on the student's table. */
export interface ExamPaper {
  /** Id of the lesson that it belongs to. */
  lesson: number | null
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

const key = 'examPaper'

/** Outlives a reload, and goes with the class. */
export const keptPaper = {
  read: () => offlineStore.getItem<ExamPaper>(key),
  /** The page watches its paper, and the store takes plain records only. */
  write: async (paper: ExamPaper) => offlineStore.setItem(key, JSON.parse(JSON.stringify(paper))),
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
