import { callAutoSaveHook } from './auto-save-hook'
import type { DrawableTarget } from './drawable-target'
import { resetUndoRedoStack } from './edit-sprite-info'
import { emitTargetsUpdate, emitWorkspaceUpdate } from './editor-feed'
import type { ProjectDocument } from './file/document'
import { checkExtensions } from './file/extension-ids'
import { type Parsed, type ProjectInput, parseProject, plainInput } from './file/parse'
import { deserialize } from './file/reader'
import { fixUpVariableReferences } from './shared-variables'
import { nameSprite } from './sprite-names'
import type { VirtualMachine } from './virtual-machine'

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
    resetUndoRedoStack(vm)
    vm.runtime.resetProjectAttribute()
    vm._newProject = plain
    await deserializeProject(vm, parsed)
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

async function deserializeProject(vm: VirtualMachine, parsed: Parsed<ProjectDocument>): Promise<void> {
  const { runtime } = vm
  vm.isProjectMissing = true
  vm.clear()
  const { document } = parsed
  vm.stageListener?.(document.stageSize ?? usualStageSize)
  if (document.name) {
    runtime.setProjectName(document.name)
    vm.projectNameListener?.(document.name)
  }
  console.log(`project ideVersion: ${document.ideVersion}`)
  vm.lockStageSize(document.isStageSizeLock === true)
  vm.setHideLockBlocks(document.isHideLockBlocks === true)
  await installTargets(vm, await deserialize(parsed, runtime), true, document.selectedTarget)
}

/** Puts new targets into the project: all of another one, or a sprite that is added. */
export async function installTargets(
  vm: VirtualMachine,
  targets: DrawableTarget[],
  wholeProject: boolean,
  selectedTarget?: string,
): Promise<void> {
  const { runtime } = vm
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
    vm.editingTarget = editingTarget
    if (!wholeProject) fixUpVariableReferences(editingTarget)
    emitTargetsUpdate(vm)
    emitWorkspaceUpdate(vm)
    runtime.setEditingTarget(editingTarget)
    if (wholeProject) {
      vm.projectLoadingState = false
      vm.isProjectMissing = false
    }
    vm.emit('PROJECT_LOAD_Finished', { wholeProject })
    vm.refreshVM()
    runtime.refreshMonitors()
  } catch (error) {
    if (wholeProject) vm.projectLoadingState = false
    vm.emit('PROJECT_LOAD_Finished', { wholeProject })
    vm.refreshVM()
    throw `install target error: ${error}`
  }
}
