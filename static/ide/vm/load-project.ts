import { callAutoSaveHook } from './auto-save-hook'
import type { DrawableTarget } from './drawable-target'
import { resetUndoRedoStack } from './edit-sprite-info'
import type { ProjectDocument } from './file/document'
import { checkExtensions } from './file/needed-extensions'
import { type Parsed, type ProjectInput, parseProject, plainInput } from './file/open-file'
import { deserialize } from './file/reader'
import { serialize } from './file/writer'
import { fixUpVariableReferences } from './shared-variables'
import { nameSprite } from './sprite-names'
import { emitTargetsUpdate, emitWorkspaceUpdate } from './tell-screens'
import type { VirtualMachine } from './virtual-machine'

export interface ProjectLoad {
  /** Or a sprite was added. */
  wholeProject: boolean
  /** The project is the one that was open before: another one could not be opened. */
  isPutBack?: boolean
}

const usualStageSize: [number, number] = [960, 720]

/**
 * Opens a project. The open one is only taken away once the new one is known to be readable. Refusals are the texts
 * that hosts show, or errors as they come.
 */
export async function loadProject(vm: VirtualMachine, input: ProjectInput): Promise<void> {
  if (vm.projectLoadingState) throw 'pre project is loading, stop this project load'
  vm.emit('PROJECT_STOP_ALL')
  vm.runtime.stopAll()
  vm.projectLoadingState = true
  const { extensions, opensOldProjects } = vm.runtime.profile
  try {
    const plain = plainInput(input)
    const parsed = await parseProject(plain, opensOldProjects)
    try {
      const { targets, recordMonitors } = parsed.document
      await vm.extensionManager.loadAll(checkExtensions(extensions, targets, recordMonitors))
    } catch (error) {
      throw `install target error: ${error}`
    }
    const putBack = await rememberProject(vm)
    resetUndoRedoStack(vm)
    try {
      await replaceProject(vm, plain, parsed)
    } catch (error) {
      await putBack?.()
      throw error
    }
    forgetClosedAssets(vm)
  } catch (error) {
    throw asRefusal(error)
  } finally {
    vm.projectLoadingState = false
  }
}

/** Why a document was refused, as JSON text; other errors stay as they are. */
export function asRefusal(error: unknown): unknown {
  const isValidation = typeof error === 'object' && error !== null && 'validationError' in error
  return isValidation ? JSON.stringify(error) : error
}

export async function downloadProject(vm: VirtualMachine, id: string | number): Promise<void> {
  const { storage } = vm.runtime
  if (!storage) throw 'No storage module present; cannot load project: '
  let data: Uint8Array
  try {
    data = (await storage.load('Project', id, 'json')).data
  } catch (error) {
    console.warn(`download project exception, downloadProjectId(${String(id).split('?')[0]}) failed`)
    throw error
  }
  vm.emit('RES_DOWN_LOAD_FINISHED')
  if (data.length === 0) throw 'projectAsset is null'
  await loadProject(vm, data)
}

/** Answers what opens the present project again when the next one turns out to be none. */
async function rememberProject(vm: VirtualMachine): Promise<(() => Promise<void>) | undefined> {
  if (vm.runtime.targets.length === 0 || vm.isProjectMissing) return undefined
  await vm.finishPictures()
  vm.emit('PROJECT_WILL_GO')
  const input = vm._newProject
  const document = serialize(vm.runtime, vm.ideVersion)
  return () => replaceProject(vm, input, { document, projectVersion: 3 }, true)
}

async function replaceProject(
  vm: VirtualMachine,
  input: ProjectInput | undefined,
  parsed: Parsed<ProjectDocument>,
  isPutBack = false,
): Promise<void> {
  const { runtime } = vm
  runtime.resetProjectAttribute()
  vm._newProject = input
  vm.isProjectMissing = true
  vm.clear()
  const { document } = parsed
  vm.stageListener?.(document.stageSize ?? usualStageSize)
  if (document.name) vm.showProjectName(document.name)
  console.log(`project ideVersion: ${document.ideVersion}`)
  vm.lockStageSize(document.isStageSizeLock === true)
  vm.setHideLockBlocks(document.isHideLockBlocks === true)
  const targets = await deserialize(parsed, runtime)
  await installTargets(vm, targets, { wholeProject: true, isPutBack }, document.selectedTarget)
}

/** Copies of projects can leave out what the asset server has, so that stays too. */
function forgetClosedAssets({ runtime, remoteAudios = [], remoteImages = [] }: VirtualMachine): void {
  const files = new Set([...remoteAudios, ...remoteImages])
  const ids = new Set(
    runtime.targets
      .flatMap(target => [...target.getCostumes(), ...target.getSounds()])
      .map(item => item.assetId),
  )
  runtime.storage?.forget(({ assetId, fileName }) => ids.has(assetId) || files.has(fileName))
}

/**
 * Puts new targets into the project: all of another one, or a sprite that is added.
 * @param selectedTarget with null the edited target stays
 */
export async function installTargets(
  vm: VirtualMachine,
  targets: DrawableTarget[],
  load: ProjectLoad,
  selectedTarget?: string | null,
): Promise<void> {
  const { runtime } = vm
  const { wholeProject } = load
  try {
    for (const target of targets) {
      runtime.targets.push(target)
      target.updateAllDrawableProperties()
      if (!target.isSprite()) continue
      nameSprite(vm, target.id, target.getName())
      callAutoSaveHook(vm)
    }
    const usual = wholeProject && targets.length > 1 ? targets[1] : targets[0]
    const editingTarget = targets.find(target => target.id === selectedTarget) ?? usual
    if (!editingTarget) throw new Error('the project has no targets')
    if (!wholeProject) fixUpVariableReferences(editingTarget)
    if (selectedTarget !== null) vm.editingTarget = editingTarget
    emitTargetsUpdate(vm)
    if (selectedTarget !== null) {
      emitWorkspaceUpdate(vm)
      runtime.setEditingTarget(editingTarget)
    }
    if (wholeProject) {
      vm.projectLoadingState = false
      vm.isProjectMissing = false
    }
    vm.emit('PROJECT_LOAD_Finished', load)
    vm.refreshVM()
    runtime.refreshMonitors()
  } catch (error) {
    if (wholeProject) vm.projectLoadingState = false
    vm.emit('PROJECT_LOAD_Finished', load)
    vm.refreshVM()
    throw `install target error: ${error}`
  }
}
