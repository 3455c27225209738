import { contentId } from './asset-store'
import { packAhead, zipMembers } from './file/archive'
import type { ProjectDocument, StoredSound } from './file/document'
import { serialize, serializeTarget } from './file/writer'
import type { Members } from './file/zip'
import { freeName } from './free-name'
import { otherNames } from './item-lists'
import { pictureFile } from './picture'
import type { VirtualMachine } from './virtual-machine'

/** A costume or sound that the edited target may get. */
export interface Addition {
  list: 'costumes' | 'sounds'
  item: Omit<StoredSound, 'assetId' | 'md5ext'>
  data: Uint8Array<ArrayBuffer>
}

export interface SaveOptions {
  /** Tell the screens when saving begins and ends. */
  notice?: boolean
  /** Leave the running program alone. */
  auto?: boolean
  /** Leave out the assets that the asset server has anyway. */
  noNeedRes?: boolean
  /** Leave out all assets. */
  noRes?: boolean
  /** The file gets them, the open project does not. */
  additions?: Addition[]
}

const jsonBytes = (document: unknown) => new TextEncoder().encode(JSON.stringify(document))

export function toJSON(vm: VirtualMachine): string {
  return JSON.stringify(serialize(vm.runtime, vm.ideVersion))
}

export async function saveProject(vm: VirtualMachine, options: SaveOptions = {}): Promise<Blob> {
  refuseWithoutProject(vm)
  if (options.notice) vm.emit('PROJECT_START_SAVE')
  try {
    if (!options.auto) vm.stopAll()
    await vm.finishPictures()
    refuseWithoutProject(vm)
    const project = serialize(vm.runtime, vm.ideVersion)
    const added = add(project, options.additions ?? [])
    return await zipMembers({ 'project.json': jsonBytes(project), ...wantedAssets(vm, options), ...added })
  } catch (error) {
    reportFailure(error)
    throw error
  } finally {
    if (options.notice) vm.emit('PROJECT_SAVE_FINISHED')
  }
}

/** Makes the next save quicker: most of its work is the pictures and sounds. */
export function prepareSave(vm: VirtualMachine): void {
  packAhead(wantedAssets(vm, {}))
}

function refuseWithoutProject(vm: VirtualMachine): void {
  if (vm.projectLoadingState) throw 'saveProjectSb3, error,  new project is loading'
  if (vm.isProjectMissing) throw 'saveProjectSb3, error, no project is loaded'
}

function reportFailure(error: unknown): void {
  const { tracker } = globalThis as { tracker?: { warn(record: object): void } }
  tracker?.warn({
    event_id: 'save_project_err',
    tags: ['ide', 'exception'],
    code: 0,
    message: `zip.generateAsync exception. ${error}`,
    payload: {},
  })
}

function wantedAssets(vm: VirtualMachine, { noRes, noNeedRes }: SaveOptions): Members {
  const { profile, targets } = vm.runtime
  const costumes = targets.flatMap(target => target.getCostumes())
  if (profile.savedAssets === 'costumes') return filesOf(vm, costumes)
  if (noRes) return {}
  const sounds = targets.flatMap(target => target.getSounds())
  const files = filesOf(vm, [...sounds, ...costumes])
  if (noNeedRes) {
    for (const name of [...(vm.remoteAudios ?? []), ...(vm.remoteImages ?? [])]) delete files[name]
  }
  return files
}

/** Answers the files of what was added. */
function add({ targets, selectedTarget }: ProjectDocument, additions: Addition[]): Members {
  const files: Members = {}
  const target = targets.find(({ id }) => id === selectedTarget)
  for (const { list, item, data } of target ? additions : []) {
    const items = (target![list] ??= [])
    const assetId = contentId(data)
    // It may have joined the project just now.
    if (items.some(other => other.assetId === assetId)) continue
    const name = freeName(item.name, otherNames(items, -1))
    const md5ext = `${assetId}.${item.dataFormat}`
    items.push({ ...item, name, assetId, md5ext })
    files[md5ext] = data
  }
  return files
}

/** The files of costumes or sounds, by name. One that never came is left out. */
function filesOf({ runtime }: VirtualMachine, items: { assetId?: string; dataFormat?: string }[]): Members {
  const files: Members = {}
  for (const { assetId, dataFormat } of items) {
    const asset = assetId ? runtime.storage?.get(assetId) : undefined
    if (asset) files[`${assetId}.${dataFormat}`] = asset.data
  }
  return files
}

/** A sprite with its assets as a file of its own. Everything is gathered before the first wait. */
export async function packSprite(vm: VirtualMachine, targetId: string): Promise<Uint8Array<ArrayBuffer>> {
  const target = vm.runtime.getTargetById(targetId)
  if (!target) throw new Error('No target with the provided id.')
  const file = await zipMembers({
    'sprite.json': jsonBytes(serializeTarget(target)),
    ...filesOf(vm, [...target.getSounds(), ...target.getCostumes()]),
  })
  return new Uint8Array(await file.arrayBuffer())
}

export async function takeCover({ runtime }: VirtualMachine): Promise<string> {
  const { renderer } = runtime
  if (!renderer) throw 'vm.renderer is null'
  const picture = new Promise<string>(done => renderer.takeScreenshot(done))
  // The frame, and with it the picture, comes at once, also when no program runs.
  renderer.draw()
  return picture
}

/** The stage as it is now. Its file is made when that is asked for, since the page stands still for a moment then. */
export function keepCover({ runtime }: VirtualMachine): (() => Promise<Blob | undefined>) | undefined {
  const still = runtime.renderer?.keepStill()
  if (!still) return undefined
  return async () => {
    const canvas = still()
    return canvas && pictureFile(canvas, 'image/jpeg')
  }
}
