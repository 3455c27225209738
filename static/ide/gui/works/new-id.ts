import type { SaveRecord } from '#common/school/work'
import type { Work } from '../session/open-work'
import type { IdeSession } from '../session/session'

/** Ids that the service has given out for works that it has not seen yet. */
const unseen = new Set<string>()

export async function fetchWorkId({ api, store }: Pick<IdeSession, 'api' | 'store'>): Promise<string> {
  const { token } = store.getState().scratchGui
  const { code, data } = await api.getProjectId({ token, type: 1 })
  if (code !== 0 || !data?.project_id) throw new Error(`no project id: code ${code}`)
  return keepUnseen(String(data.project_id))
}

export function keepUnseen(id: string): string {
  unseen.add(id)
  return id
}

export const isUnseen = ({ project }: SaveRecord): boolean => unseen.has(String(project.id))
export const markSeen = ({ project }: SaveRecord): boolean => unseen.delete(String(project.id))

const given = new WeakMap<Work, string>()

/** Under which id the open project was sent, or is about to be, while no answer has made it that work. */
export const givenId = (work: Work): string => (work.id ? '' : (given.get(work) ?? ''))

/** It was sent under this id before the page was loaded anew. */
export const giveId = (work: Work, id: string): unknown => given.set(work, keepUnseen(id))

/**
 * Gives the open work its id before it is sent for the first time: when the answer to a save is lost, the next try
 * changes this work instead of making a second one.
 */
export async function withId(session: IdeSession, record: SaveRecord, work: Work): Promise<SaveRecord> {
  if (record.op_type === 2) return record
  // A work can be saved without it.
  const id = given.get(work) ?? (await fetchWorkId(session).catch(() => undefined))
  if (!id) return record
  given.set(work, id)
  return { ...record, op_type: 2, project: { ...record.project, id } }
}

/** The work has been deleted, or is another computer's now: the next save gives it another id. */
export function forgetId(work: Work, id: string | null): void {
  if (given.get(work) === String(id)) given.delete(work)
}
