import { dataURItoBlob } from '#common/data-address'
import { connect, loadClient, StorageError } from '#platform/storage/connect'
import { errorText, log, logFailure } from '../log'
import type { Work } from '../session/open-work'
import { retried } from '../session/retried'
import type { SaveOptions, SaveReply } from '../session/save'
import type { IdeSession } from '../session/session'
import { isLoginEnd, signedIn } from '../session/signed-in'
import { getQueryVariable } from '../start/address'

/** What the service files a saved work by; the storage hands it over once the project file is complete. */
export interface SaveRecord {
  project: {
    name: string
    /** The work to change; empty for a new one. */
    id: string | null
    /** The homework or the lesson's sample that the work belongs to. */
    relation_id: string | number | null
    description?: string
    /** Null keeps the guide that the work has. */
    operation_guide?: string | null
    type: 'NORMAL' | 'HOMEWORK' | 'COURSE_SUBMIT'
    status: 'DRAFT' | 'SUBMITTED'
  }
  token: string
  /** 1 makes a new work, 2 changes the one that `project.id` names. */
  op_type: 1 | 2
}

interface UploadOptions
  extends Pick<SaveOptions, 'onUploadProgress' | 'noNeedRes' | 'type' | 'closedProject'> {
  /** Saves of the same open project, however often they fail, are the same work. */
  work?: Work
}

const tags = ['upload_project']
const note = (message: string, payload?: object) => log('upload_project', tags, message, payload)
const warn = (message: string, payload?: object) => logFailure('upload_project', tags, message, payload)

/** Saves the open project: cover and file go into the storage, which then tells the service. */
export async function uploadProject(
  session: IdeSession,
  record: SaveRecord,
  options: UploadOptions = {},
): Promise<SaveReply> {
  const { vm, product, edits } = session
  const started = Date.now()
  const cost = () => Date.now() - started
  if (options.closedProject) {
    // The storage's client takes no file that was made in the host's window.
    return send(session, record, { file: new Blob([options.closedProject.file]) }, options, cost)
  }
  // A failure shows when it is needed.
  loadClient().catch(() => {})
  const notice = options.type !== 'COURSE_SUBMIT'
  const saved = edits.saving()
  const [cover, file] = await Promise.all([
    // A browser that cannot draw the stage can still save.
    product.works.hasCover && vm.renderer ? vm.getProjectCover() : undefined,
    vm.saveProjectSb3({ notice, noNeedRes: options.noNeedRes }),
  ]).catch(error => {
    warn(`vm get data err: ${errorText(error)}; cost ${cost()}ms;`)
    throw error
  })
  note(`get data success!  cost  ${cost()}ms.`, { cost: cost() })
  const counting = setInterval(note, 5000, 'time count 5s pass')
  try {
    const reply = await send(session, record, { cover, file }, options, cost)
    saved()
    return reply
  } finally {
    clearInterval(counting)
  }
}

async function send(
  session: IdeSession,
  record: SaveRecord,
  { cover, file }: { cover?: string; file: Blob },
  { onUploadProgress: onProgress = () => {}, work }: UploadOptions,
  cost: () => number,
): Promise<SaveReply> {
  const { api, store, product } = session
  const { works } = product
  onProgress(1, 0)
  const ask = (token: string) => retried(() => api.getOssSts({ token, bz_id: works.businessId }), isLoginEnd)
  const grant = await signedIn(session, ask).catch(error => {
    warn(`getOssSts err: ${errorText(error)}; cost ${cost()}ms;`)
    throw error
  })
  if (grant.code !== 0 || !grant.data) {
    warn(`get data res err, res.code = ${grant.code}; cost ${cost()}ms;`)
    throw grant
  }
  onProgress(2, 0)
  const { dir, host, callback } = grant.data
  // The student may sign in anew while the save goes on.
  const signed = (unsigned: SaveRecord) => ({ ...unsigned, token: store.getState().scratchGui.token })
  const named = withId(session, signed(record), work)
  const storage = await connect(grant.data)
  const newKey = (ending: string) => `${dir}${Date.now()}${Math.round(Math.random() * 100_000)}${ending}`

  const addresses: Record<string, string> = {}
  if (cover) {
    const key = newKey('.png')
    const address = `${host}/${key}`
    const put = () => storage.put(key, dataURItoBlob(cover), { onProgress: done => onProgress(3, done) })
    await retried(put).catch(error => {
      const text = `upload project cover to oss err(${address}): ${error}; network cost ${cost()}ms`
      warn(text, { cost: cost() })
      throw error
    })
    note(`upload project cover to oss success(${address}); network cost ${cost()}ms`, { cost: cost() })
    addresses.cover_url = address
  }

  const key = newKey(works.storedEnding)
  addresses[works.addressField] = `${host}/${key}`
  const body = JSON.stringify({ ...encoded(signed(await named)), ...works.recordFields, ...addresses })
  try {
    const reply = await storage.upload<SaveReply>(key, file, {
      callback: { url: callback, body, contentType: 'application/json' },
      onProgress: fraction => onProgress(4, fraction),
      onFailure: error => warn(`upload err(): ${error}; try agin.`),
    })
    note(`updata success.  total cost ${cost()}ms.`, { cost: cost() })
    return reply
  } catch (error) {
    const cancelled = error instanceof StorageError && error.cancelled
    const what = cancelled ? 'upload err, ossClient.isCancel(): true' : `upload err(): ${error}`
    warn(`${what}; cost ${cost()}ms; try agin...`, { cost: cost() })
    throw error
  }
}

const newIds = new WeakMap<Work, number>()

/**
 * Gives a new work its id before it is sent: when the answer to a save is lost, the next try changes this work instead
 * of making a second one.
 */
async function withId({ api }: IdeSession, record: SaveRecord, work?: Work): Promise<SaveRecord> {
  if (record.op_type === 2) return record
  const ask = () => api.getProjectId({ token: record.token, type: 1 })
  // A work can be saved without it.
  const id = (work && newIds.get(work)) ?? (await ask().catch(() => undefined))?.data?.project_id
  if (!id) return record
  if (work) newIds.set(work, id)
  return { ...record, op_type: 2, project: { ...record.project, id: String(id) } }
}

/** Texts travel percent-encoded; null keeps its meaning, and a missing text stays out. */
function encoded({ project, ...record }: SaveRecord) {
  const classId = Number.parseInt(getQueryVariable('offline_class_id'), 10)
  return {
    ...record,
    project: {
      ...project,
      name: encode(project.name),
      description: encode(project.description),
      operation_guide: encode(project.operation_guide),
      offline_class_id: classId > 0 ? classId : undefined,
    },
  }
}

/** Half an emoji, which a text cut short may end with, cannot be encoded. */
function encode(text: string | null | undefined) {
  return text && encodeURI(text.replace(/\p{Surrogate}/gu, ''))
}
