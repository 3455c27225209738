import { nextTurn } from '#common/next-turn'
import { retried } from '#common/retried'
import type { SaveRecord } from '#common/school/work'
import { connect, prepareStorage } from '#platform/storage/connect'
import { knowFile } from '#platform/storage/known-files'
import { StorageError } from '#platform/storage/storage-error'
import { errorText, log, logFailure } from '../log'
import type { Work } from '../session/open-work'
import type { IdeSession } from '../session/session'
import { isLoginEnd, signedIn } from '../session/signed-in'
import { getQueryVariable } from '../start/address'
import { closedCover } from './closed-cover'
import { forgetId, isUnseen, markSeen, withId } from './new-id'
import { accepted, refusesRecord } from './refusal'
import type { SaveOptions, SaveReply } from './save-options'
import { unlessSavedElsewhere } from './saved-elsewhere'
import { sends } from './sending'

interface UploadOptions
  extends Pick<SaveOptions, 'onUploadProgress' | 'noNeedRes' | 'type' | 'closedProject'> {
  /** Saves of the same open project, however often they fail, are the same work. */
  work?: Work
}

const tags = ['upload_project']
const note = (message: string, payload?: object) => log('upload_project', tags, message, payload)
const warn = (message: string, payload?: object) => logFailure('upload_project', tags, message, payload)

/** Saves the open project: cover and file go into the storage, which then tells the service. */
export function uploadProject(
  session: IdeSession,
  record: SaveRecord,
  options: UploadOptions = {},
): Promise<SaveReply> {
  const upload = runUpload(session, record, options)
  return options.closedProject ? upload : sends(upload)
}

async function runUpload(
  session: IdeSession,
  record: SaveRecord,
  { onUploadProgress: onProgress = () => {}, noNeedRes, type, closedProject, work }: UploadOptions,
): Promise<SaveReply> {
  const { vm, product, edits } = session
  const started = Date.now()
  const cost = () => Date.now() - started
  const given = <Data>(data: Promise<Data>) =>
    ahead(data).catch(error => {
      warn(`vm get data err: ${errorText(error)}; cost ${cost()}ms;`)
      throw error
    })

  if (!closedProject) {
    await edits.addHeld()
    // Before anything is read: the cover shows what is still being painted, too.
    await vm.finishPictures()
  }
  // Nothing waits for what it can do without: the child waits for all of it together.
  const storage = ahead(openStorage(session, cost))
  const saved = closedProject ? () => {} : edits.saving()
  // A browser that cannot draw the stage can still save.
  const { hasCover } = product.works
  const stage = hasCover && !closedProject ? vm.keepProjectCover() : undefined
  const file = closedProject
    ? Promise.resolve(closedProject.file)
    : given(vm.saveProjectSb3({ notice: type !== 'COURSE_SUBMIT', noNeedRes }))
  /**
   * The page stands still while it fetches the picture: by then the file is on its way. A save that fails fetches it too,
   * or it would stay in memory.
   */
  const pictureOf = async (kept: () => Promise<Blob | undefined>) => {
    await Promise.allSettled([storage, file])
    await nextTurn()
    return given(kept())
  }
  const picture =
    hasCover && closedProject
      ? coverOf(session, closedProject).catch(error => void warn(`cover err: ${errorText(error)}`))
      : stage && pictureOf(stage)
  const cover = picture && ahead(storeCover(picture, storage, cost))
  const sending = ahead(sendFile(session, file, { record, work, storage, cover, onProgress, cost }))

  await file
  note(`get data success!  cost  ${cost()}ms.`, { cost: cost() })
  const counting = setInterval(note, 5000, 'time count 5s pass')
  try {
    onProgress(1, 0)
    await storage
    onProgress(2, 0)
    const [reply] = await Promise.all([sending, cover])
    note(`updata success.  total cost ${cost()}ms.`, { cost: cost() })
    saved()
    return reply
  } finally {
    clearInterval(counting)
  }
}

const coverOf = async (session: IdeSession, { cover, file }: NonNullable<SaveOptions['closedProject']>) =>
  cover ?? closedCover(session, file)

/** Something that is needed later, and whose failure shows only then. */
function ahead<Value>(result: Promise<Value>): Promise<Value> {
  result.catch(() => {})
  return result
}

type Storage = ReturnType<typeof openStorage>

interface Sending {
  record: SaveRecord
  work?: Work
  storage: Storage
  /** Where the cover lies; the service hears of the file when both are there. */
  cover?: Promise<string | undefined>
  onProgress: (stage: number, value: number) => void
  cost: () => number
}

async function sendFile(
  session: IdeSession,
  file: Promise<Blob>,
  { record, work, ...sending }: Sending,
): Promise<SaveReply> {
  const { givesIds } = session.product.works
  const nameIt = async (work: Work) => {
    const own = await unlessSavedElsewhere(session, record, work, sending.storage)
    return givesIds ? withId(session, own, work) : own
  }
  const named = ahead(work ? nameIt(work) : Promise.resolve(record))
  try {
    const reply = await sendAs(session, named, file, sending)
    markSeen(await named)
    return reply
  } catch (failure) {
    if (!refusesRecord(failure)) throw failure
    const sent = await named
    const anew: SaveRecord = { ...sent, op_type: 1, project: { ...sent.project, id: null } }
    // The service wants to name its works by itself.
    if (isUnseen(sent)) return sendAs(session, Promise.resolve(anew), file, sending)
    if (!(await isDeleted(session, sent))) throw failure
    if (work) forgetId(work, sent.project.id)
    return sendFile(session, file, { record: anew, work, ...sending })
  }
}

/** Whether the service no longer has the work that a refused save would change. */
async function isDeleted({ api, store }: IdeSession, { project: { id } }: SaveRecord): Promise<boolean> {
  if (!id) return false
  const { token } = store.getState().scratchGui
  return api.getProjectInfo({ id, token }).then(
    () => false,
    failure => failure?.status === 404,
  )
}

async function sendAs(
  session: IdeSession,
  record: Promise<SaveRecord>,
  file: Promise<Blob>,
  { storage, cover, onProgress, cost }: Omit<Sending, 'record' | 'work'>,
): Promise<SaveReply> {
  const { vm, store, product } = session
  const { addressField, recordFields, storedEnding } = product.works
  /** The student may sign in anew while the save goes on. */
  const signed = (unsigned: SaveRecord) => ({ ...unsigned, token: store.getState().scratchGui.token })
  const { client, newFile, callback } = await storage
  const { key, address } = newFile(storedEnding)
  knowFile(address)
  const recordBody = async () => {
    const addresses = { cover_url: await cover, [addressField]: address }
    return JSON.stringify({ ...encoded(signed(await record)), ...recordFields, ...addresses })
  }
  const upload = client.upload<SaveReply>(key, file, {
    mime: 'application/zip',
    callback: async () => ({ url: callback, body: await recordBody(), contentType: 'application/json' }),
    onProgress: fraction => onProgress(4, fraction),
    onFailure: error => warn(`upload err(): ${error}; try agin.`),
  })
  try {
    return accepted(await upload)
  } catch (error) {
    if (error instanceof StorageError) {
      warn(`upload err(): ${error}; cost ${cost()}ms; try agin...`, { cost: cost() })
      // The browser may have lost a picture that it held: on a full computer they move to the disk.
      vm.prepareSave()
    }
    throw error
  }
}

async function openStorage({ api, product, store }: IdeSession, cost: () => number) {
  prepareStorage()
  const ask = (token: string) =>
    retried(() => api.getOssSts({ token, bz_id: product.works.businessId }), isLoginEnd)
  const grant = await signedIn({ store }, ask).catch(error => {
    warn(`getOssSts err: ${errorText(error)}; cost ${cost()}ms;`)
    throw error
  })
  if (grant.code !== 0 || !grant.data) {
    warn(`get data res err, res.code = ${grant.code}; cost ${cost()}ms;`)
    throw grant
  }
  const { dir, host, callback } = grant.data
  const newFile = (ending: string) => {
    const key = `${dir}${Date.now()}${Math.round(Math.random() * 100_000)}${ending}`
    return { key, address: `${host}/${key}` }
  }
  return { client: connect(grant.data), callback, newFile }
}

/** Answers where the cover lies, if there is one. */
async function storeCover(
  cover: Promise<Blob | undefined>,
  storage: Storage,
  cost: () => number,
): Promise<string | undefined> {
  const picture = await cover
  if (!picture) return undefined
  const { client, newFile } = await storage
  // The school's covers have this ending. Their content is JPEG, which is smaller; browsers go by the content.
  const { key, address } = newFile('.png')
  await retried(() => client.put(key, picture)).catch(error => {
    const text = `upload project cover to oss err(${address}): ${error}; network cost ${cost()}ms`
    warn(text, { cost: cost() })
    throw error
  })
  note(`upload project cover to oss success(${address}); network cost ${cost()}ms`, { cost: cost() })
  return address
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
