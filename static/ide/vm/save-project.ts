import type { DrawableTarget } from './drawable-target'
import { serialize, serializeTarget } from './file/writer'
import { zipMembers } from './file/zip'
import type { VirtualMachine } from './virtual-machine'

export interface SaveOptions {
  /** Tell the screens when saving begins and ends. */
  notice?: boolean
  /** Leave the running program alone. */
  auto?: boolean
  /** Leave out the assets that the asset server has anyway. */
  noNeedRes?: boolean
  /** Leave out all assets. */
  noRes?: boolean
}

type Members = Record<string, Uint8Array>

const jsonBytes = (document: unknown) => new TextEncoder().encode(JSON.stringify(document))

export function toJSON(vm: VirtualMachine): string {
  return JSON.stringify(serialize(vm.runtime, vm.ideVersion))
}

export async function saveProject(vm: VirtualMachine, options: SaveOptions = {}): Promise<Blob> {
  if (vm.projectLoadingState) throw 'saveProjectSb3, error,  new project is loading'
  if (vm.isProjectMissing) throw 'saveProjectSb3, error, no project is loaded'
  if (options.notice) vm.emit('PROJECT_START_SAVE')
  try {
    if (!options.auto) vm.stopAll()
    // A picture that the student has just drawn may still be on its way into the store.
    await Promise.allSettled(vm.pendingPictures)
    const members: Members = { 'project.json': jsonBytes(serialize(vm.runtime, vm.ideVersion)) }
    if (!options.noRes) {
      const known = new Set(options.noNeedRes ? [...(vm.remoteAudios ?? []), ...(vm.remoteImages ?? [])] : [])
      for (const [name, data] of Object.entries(assetsOf(vm, vm.runtime.targets))) {
        if (!known.has(name)) members[name] = data
      }
    }
    return new Blob([await zipMembers(members)], { type: 'application/zip' })
  } catch (error) {
    reportFailure(error)
    throw error
  } finally {
    if (options.notice) vm.emit('PROJECT_SAVE_FINISHED')
  }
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

/** The files of the targets' sounds and costumes, by name. One that never came is left out. */
function assetsOf({ runtime }: VirtualMachine, targets: DrawableTarget[]): Members {
  const members: Members = {}
  for (const list of ['getSounds', 'getCostumes'] as const) {
    for (const target of targets) {
      for (const { assetId, dataFormat } of target[list]()) {
        const asset = assetId ? runtime.storage?.get(assetId) : undefined
        if (asset) members[`${assetId}.${dataFormat}`] = asset.data
      }
    }
  }
  return members
}

/** A sprite with its assets as a file of its own. Everything is gathered before the first wait. */
export async function packSprite(vm: VirtualMachine, targetId: string): Promise<Uint8Array<ArrayBuffer>> {
  const target = vm.runtime.getTargetById(targetId)
  if (!target) throw new Error('No target with the provided id.')
  return zipMembers({ 'sprite.json': jsonBytes(serializeTarget(target)), ...assetsOf(vm, [target]) })
}

export async function takeCover({ runtime }: VirtualMachine): Promise<string> {
  const { renderer } = runtime
  // The frame, and with it the picture, comes at once, also when no program runs.
  const picture = renderer && new Promise<string>(done => renderer.takeScreenshot(done))
  runtime.refreshStage()
  if (!picture) throw 'vm.renderer is null'
  return picture
}
