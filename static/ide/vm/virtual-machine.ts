import { Emitter, type EventMap, type Listener } from '#common/emitter'
import type { AssetStore } from './asset-store'
import { blockProfile } from './block-ide-profile'
import type { BlockRecord } from './block-records'
import { shareBlocksToTarget } from './copy-scripts'
import type { BitmapAdapter, CostumeRecord, SvgAdapter } from './costume'
import type { VideoProvider } from './devices/video'
import type { DrawableTarget, TargetInfo } from './drawable-target'
import * as costumes from './edit-costumes'
import * as sounds from './edit-sounds'
import type { PostedSpriteInfo } from './edit-sprite-info'
import * as spriteInfo from './edit-sprite-info'
import * as sprites from './edit-sprites'
import { ExtensionManager } from './extensions/extension-manager'
import type { ProjectInput } from './file/open-file'
import { downloadProject, loadProject, type ProjectLoad } from './load-project'
import { playSound } from './play-sound'
import type { Profile } from './profile'
import type { StageMode, WorkspaceMetrics } from './project-model'
import { Runtime } from './runtime'
import { type PassedOnEvents, passedOnEvents } from './runtime-events'
import {
  keepCover,
  packSprite,
  prepareSave,
  type SaveOptions,
  saveProject,
  takeCover,
  toJSON,
} from './save-project'
import type { AudioEngine, SoundRecord } from './sound'
import type { StageRenderer } from './stage-renderer'
import { emitTargetsUpdate, emitWorkspaceUpdate, setEditingTarget } from './tell-screens'
import type { VariableValue } from './variable'
import type { WorkspaceEvent } from './workspace-events'

/** Pages that hold the IDE listen to them, too: the names stay as they are spelled. */
export type VirtualMachineEvents = PassedOnEvents & {
  targetsUpdate: [{ targetList: TargetInfo[]; editingTarget: string | null }]
  workspaceUpdate: [{ xml: string }]
  /** An edit of a sprite's info, or with the id alone: the sprite is edited now. */
  UPDATE_SPRITE_INFO: [PostedSpriteInfo & { spriteId: string }]
  RES_DOWN_LOAD_FINISHED: []
  /** Also comes when a sprite was added, and after a failure. */
  PROJECT_LOAD_Finished: [ProjectLoad]
  PROJECT_START_SAVE: []
  PROJECT_SAVE_FINISHED: []
  /** What the screens have not written yet of the project has to be written now. */
  PROJECT_WILL_BE_READ: []
  /** Another project is about to take the place of the open one. */
  PROJECT_WILL_GO: []
  stageSizeLockUpdate: []
  hideLockBlocks: []
}

/**
 * The one object through which the screens reach the program model. Hosts find it in the page's `store`: methods of it and
 * of its renderer that nothing here calls are theirs, and stay.
 */
export class VirtualMachine extends Emitter<VirtualMachineEvents> {
  readonly runtime: Runtime
  readonly extensionManager: ExtensionManager
  /** The target shown in the blocks workspace. */
  editingTarget: DrawableTarget | null = null

  constructor(profile: Profile = blockProfile) {
    super()
    this.runtime = new Runtime(profile)
    this.extensionManager = new ExtensionManager(this.runtime)
    for (const name of passedOnEvents) this.#passOn(name)
    this.runtime.on('TARGETS_UPDATE', changed => emitTargetsUpdate(this, false, changed))
    for (const name of profile.withoutEdits) Object.defineProperty(this, name, { value: () => undefined })
  }

  #passOn<Name extends keyof PassedOnEvents>(name: Name): void {
    const emitter = this as unknown as Emitter<EventMap>
    this.runtime.on(name, ((...args: unknown[]) => emitter.emit(name, ...args)) as never)
  }

  addListener<Name extends keyof VirtualMachineEvents>(
    name: Name,
    listener: Listener<VirtualMachineEvents[Name]>,
  ): void {
    this.on(name, listener)
  }

  removeListener<Name extends keyof VirtualMachineEvents>(
    name: Name,
    listener: Listener<VirtualMachineEvents[Name]>,
  ): void {
    this.off(name, listener)
  }

  get renderer(): StageRenderer | undefined {
    return this.runtime.renderer
  }

  /** @param interval milliseconds from step to step */
  start(interval?: number | string): void {
    this.runtime.start(interval)
  }

  pause(): void {
    this.runtime.pause()
  }

  /** Draws the stage once. */
  refreshVM(): void {
    this.runtime.refreshStage()
  }

  greenFlag(): void {
    this.runtime.greenFlag()
    const cloud = this.runtime.getCloudVarManager()
    if (cloud.hasCloudVariables()) cloud.clientLogin()
  }

  stopAll(): void {
    this.emit('PROJECT_STOP_ALL')
    this.runtime.stopAll()
    const cloud = this.runtime.getCloudVarManager()
    if (cloud.hasCloudVariables()) cloud.clientLogout()
    this.reportChange('runtimeStopAll', {})
  }

  setTurboMode(isOn: boolean): void {
    this.runtime.turboMode = Boolean(isOn)
  }

  setCompatibilityMode(isOn: boolean): void {
    this.runtime.setCompatibilityMode(Boolean(isOn))
  }

  /** Hands an input device what the student did. */
  postIOData(device: string, data: object): void {
    const devices = this.runtime.ioDevices as Record<string, { postData?(data: object): void } | undefined>
    if (Object.hasOwn(devices, device)) devices[device]?.postData?.(data)
    const isPress = device !== 'userData' && Object.hasOwn(data, 'isDown')
    if (isPress && this.runtime._steppingInterval !== undefined) {
      this.emit('SYN_VM_CHANGE', { eventType: 'postIOData', data: { device, data } })
    }
  }

  getVariableValue(targetId: string, variableId: string): VariableValue | null {
    return this.runtime.getTargetById(targetId)?.lookupVariableById(variableId)?.value ?? null
  }

  setVariableValue(targetId: string, variableId: string, value: VariableValue): boolean {
    const target = this.runtime.getTargetById(targetId)
    const variable = target?.lookupVariableById(variableId)
    if (!target || !variable) return false
    variable.value = value
    variable._monitorUpToDate = false
    const owner = Object.hasOwn(target.variables, variableId) ? target : this.runtime.getTargetForStage()
    owner?.keepVariable(variable)
    return true
  }

  // Projects: opening, saving, and what belongs to a project as a whole.

  /** From the start of a load until its targets are there. Saving and another load are refused meanwhile. */
  projectLoadingState = false
  /** A project was taken away and the next one did not come: an empty work must not be saved over it. */
  isProjectMissing = false
  /** The input of the last load, for `resetProject`. */
  _newProject: ProjectInput | undefined
  /** Files that the asset server has, by name: they need not be in every saved project. */
  remoteImages: string[] | undefined
  remoteAudios: string[] | undefined
  stageListener: ((size: [width: number, height: number]) => void) | undefined
  projectNameListener: ((name: string) => void) | undefined
  /** Set by the page once the first project is open. */
  initialized = false
  /** The version that saved projects name. */
  ideVersion = '3.37.1.472'

  loadProject(input: ProjectInput): Promise<void> {
    return loadProject(this, input)
  }

  downloadProjectId(id: string | number): Promise<void> {
    return downloadProject(this, id)
  }

  /** Opens the last project again as it was loaded. */
  async resetProject(): Promise<void> {
    if (this._newProject !== undefined) await loadProject(this, this._newProject)
  }

  clear(): void {
    this.runtime.dispose()
    this.editingTarget = null
    emitTargetsUpdate(this)
  }

  saveProjectSb3(options?: SaveOptions): Promise<Blob> {
    return saveProject(this, options)
  }

  prepareSave(): void {
    prepareSave(this)
  }

  toJSON(): string {
    return toJSON(this)
  }

  exportSprite(targetId: string, type: string): Promise<Uint8Array<ArrayBuffer>>
  exportSprite(targetId: string): Promise<Blob>
  async exportSprite(targetId: string, type?: string): Promise<Uint8Array<ArrayBuffer> | Blob> {
    await Promise.allSettled(this.pendingPictures)
    const bytes = await packSprite(this, targetId)
    return type ? bytes : new Blob([bytes], { type: 'application/zip' })
  }

  setRemoteImagesList(names?: string[]): void {
    if (names?.length) this.remoteImages = names
  }

  setRemoteAudiosList(names?: string[]): void {
    if (names?.length) this.remoteAudios = names
  }

  // Pages that hold the IDE call the two in this spelling.

  setStageChangeLisenner(listener: (size: [width: number, height: number]) => void): void {
    this.stageListener = listener
  }

  setProjectNameChangeLisener(listener: (name: string) => void): void {
    this.projectNameListener = listener
  }

  /** Names the open project, also where the page shows its name. */
  showProjectName(name: string): void {
    this.runtime.setProjectName(name)
    this.projectNameListener?.(this.runtime.getProjectName())
  }

  lockStageSize(isLocked: boolean): void {
    if (this.runtime.isStageSizeLock === isLocked) return
    this.runtime.isStageSizeLock = isLocked
    this.emit('stageSizeLockUpdate')
  }

  setHideLockBlocks(isHidden: boolean): void {
    if (this.runtime.isHideLockBlocks === isHidden) return
    this.runtime.isHideLockBlocks = isHidden
    this.emit('hideLockBlocks')
  }

  setStageMode(mode: StageMode): void {
    this.runtime.setStageMode(mode)
  }

  getProjectFeatures(): { hasMouseBlocks: boolean; hasKeyboardBlocks: boolean } {
    const { hasMouseBlocks, hasKeyboardBlocks } = this.runtime
    return { hasMouseBlocks, hasKeyboardBlocks }
  }

  /** Requests made before the same frame share its picture. */
  #cover: Promise<string> | undefined

  /** A picture of the stage without its grid, as a data address. */
  getProjectCover(): Promise<string> {
    this.#cover ??= takeCover(this).finally(() => (this.#cover = undefined))
    return this.#cover
  }

  keepProjectCover(): (() => Promise<Blob | undefined>) | undefined {
    return keepCover(this)
  }

  setWorkspaceMetrics(metrics: WorkspaceMetrics): void {
    this.runtime.setWorkspaceMetrics(metrics)
  }

  getWorkspaceMetrics(): WorkspaceMetrics {
    return this.runtime.getWorkspaceMetrics()
  }

  getCacheWorkspaceMetrics(): WorkspaceMetrics {
    return this.runtime.getCacheWorkspaceMetrics()
  }

  setWebsocketHost(address: string): void {
    this.runtime.setWebsocketHost(address)
  }

  // What the page attaches.

  attachRenderer(renderer: StageRenderer): void {
    this.runtime.attachRenderer(renderer)
  }

  attachStorage(storage: AssetStore): void {
    this.runtime.attachStorage(storage)
  }

  attachAudioEngine(engine: AudioEngine): void {
    this.runtime.attachAudioEngine(engine)
  }

  setVideoProvider(provider: VideoProvider): void {
    this.runtime.ioDevices.video?.setProvider(provider)
  }

  attachV2SVGAdapter(adapter: SvgAdapter): void {
    this.runtime.attachV2SVGAdapter(adapter)
  }

  attachV2BitmapAdapter(adapter: BitmapAdapter): void {
    this.runtime.attachV2BitmapAdapter(adapter)
  }

  /** Of the texts that extensions bring. */
  #locale = 'en'

  async setLocale(locale: string, messages: Record<string, string>): Promise<void> {
    if (locale === this.#locale) return
    this.#locale = locale
    this.runtime.messages = messages
    this.extensionManager.refreshBlocks()
  }

  getLocale(): string {
    return this.#locale
  }

  startDeviceScan(extensionId: string): void {
    this.runtime.startDeviceScan(extensionId)
  }

  connectToPeripheral(extensionId: string, peripheralId: string): void {
    this.runtime.connectToPeripheral(extensionId, peripheralId)
  }

  disconnectExtensionSession(extensionId: string): void {
    this.runtime.disconnectExtensionSession(extensionId)
  }

  getPeripheralIsConnected(extensionId: string): boolean {
    return this.runtime.getPeripheralIsConnected(extensionId)
  }

  // The blocks workspace: what it is shown, and what it reports.

  /** What the screens know of each target. */
  readonly targetInfos = new WeakMap<DrawableTarget, TargetInfo>()

  emitTargetsUpdate(force?: boolean): void {
    emitTargetsUpdate(this, force)
  }

  emitWorkspaceUpdate(): void {
    emitWorkspaceUpdate(this)
  }

  refreshWorkspace(): void {
    if (!this.editingTarget) return
    this.emitWorkspaceUpdate()
    this.runtime.setEditingTarget(this.editingTarget)
  }

  /** @param target whose scripts the edit was made in; another one may be shown by now */
  readonly blockListener = (event: WorkspaceEvent, target = this.editingTarget): void => {
    target?.blocks.blocklyListen(event, this.runtime)
  }

  readonly flyoutBlockListener = (event: WorkspaceEvent): void => {
    this.runtime.flyoutBlocks.blocklyListen(event, this.runtime)
  }

  readonly monitorBlockListener = (event: WorkspaceEvent): void => {
    if (event.type === 'create' || event.type === 'change') {
      this.runtime.monitorBlocks.blocklyListen(event, this.runtime)
    }
  }

  readonly variableListener = (event: WorkspaceEvent): void => {
    if (['var_create', 'var_rename', 'var_delete'].includes(event.type ?? '')) {
      this.runtime.getTargetForStage()?.blocks.blocklyListen(event, this.runtime)
    }
  }

  handleBroadcastTarget(action: string, message?: { id_?: string } | string): void {
    this.runtime.handleBroadcastTarget(action, message)
  }

  /** The sprite or clone that a drawable shows; null for the stage. */
  getTargetIdForDrawableId(drawableId: number): string | null {
    const target = this.runtime.getTargetByDrawableId(drawableId)
    return target && !target.isStage ? target.id : null
  }

  /** An edit that a mirrored IDE repeats. */
  reportChange(eventType: string, data: unknown): void {
    this.emit('SYN_VM_CHANGE', { eventType, data })
  }

  // Sprites.

  addSprite(sprite: ProjectInput, targetId?: string, isEdited?: boolean): Promise<void> {
    return sprites.addSprite(this, sprite, targetId, isEdited)
  }

  duplicateSprite(targetId: string, newTargetId?: string): Promise<void> {
    return sprites.duplicateSprite(this, targetId, newTargetId)
  }

  renameSprite(targetId: string, name: string): void {
    sprites.renameSprite(this, targetId, name)
  }

  deleteSprite(targetId: string): () => Promise<void> {
    return sprites.deleteSprite(this, targetId)
  }

  lockSprite(targetId: string, isLocked: boolean): void {
    sprites.lockSprite(this, targetId, isLocked)
  }

  setEditingTarget(targetId: string): void {
    setEditingTarget(this, targetId)
  }

  reorderTarget(index: number, newIndex: number): boolean {
    return sprites.reorderTarget(this, index, newIndex)
  }

  shareBlocksToTarget(blocks: readonly BlockRecord[], targetId: string, fromTargetId?: string): void {
    shareBlocksToTarget(this, blocks, targetId, fromTargetId)
  }

  // Sprite info, drags and their history.

  postSpriteInfo(info: PostedSpriteInfo, goesOn?: boolean): void {
    spriteInfo.postSpriteInfo(this, info, goesOn)
  }

  startDrag(targetId: string): void {
    spriteInfo.startDrag(this, targetId)
  }

  stopDrag(targetId: string): void {
    spriteInfo.stopDrag(this, targetId)
  }

  undoSpriteOption(): boolean {
    return spriteInfo.undoSpriteOption(this)
  }

  redoSpriteOption(): boolean {
    return spriteInfo.redoSpriteOption(this)
  }

  hasUndoStack(): boolean {
    return spriteInfo.hasUndoStack(this)
  }

  hasRedoStack(): boolean {
    return spriteInfo.hasRedoStack(this)
  }

  resetUndoRedoStack(): void {
    spriteInfo.resetUndoRedoStack(this)
  }

  // Costumes and backdrops, named by the file name of their picture.

  /** Drawn pictures on their way into the asset store and onto the stage. */
  readonly pendingPictures = new Set<Promise<void>>()

  /** All that was drawn until now is in the project afterwards, also what is still being painted. */
  async finishPictures(): Promise<void> {
    this.emit('PROJECT_WILL_BE_READ')
    await Promise.allSettled(this.pendingPictures)
  }

  addCostume(fileName: string, costume: CostumeRecord, target?: DrawableTarget): Promise<void> {
    return costumes.addCostume(this, fileName, costume, target)
  }

  updateCostume(fileName: string, costume: CostumeRecord): Promise<void> {
    return costumes.updateCostume(this, fileName, costume)
  }

  addBackdrop(fileName: string, costume: CostumeRecord): Promise<void> {
    return costumes.addBackdrop(this, fileName, costume)
  }

  duplicateCostume(index: number): Promise<void> {
    return costumes.duplicateCostume(this, index)
  }

  renameCostume(index: number, name: string): void {
    costumes.renameCostume(this, index, name)
  }

  deleteCostume(index: number): (() => void) | undefined {
    return costumes.deleteCostume(this, index)
  }

  reorderCostume(targetId: string, index: number, newIndex: number): boolean {
    return costumes.reorderCostume(this, targetId, index, newIndex)
  }

  shareCostumeToTarget(index: number, targetId: string): Promise<void> {
    return costumes.shareCostumeToTarget(this, index, targetId)
  }

  getCostume(key: number | string, isAssetId?: boolean): string | null {
    return costumes.getCostume(this, key, isAssetId)
  }

  updateSvg(index: number, svg: string, centerX: number, centerY: number, target?: DrawableTarget): void {
    costumes.updateSvg(this, index, svg, centerX, centerY, target)
  }

  updateBitmap(
    index: number,
    pixels: ImageData,
    centerX: number,
    centerY: number,
    resolution: number,
    target?: DrawableTarget,
  ): void {
    costumes.updateBitmap(this, index, pixels, centerX, centerY, resolution, target)
  }

  // Sounds.

  addSound(sound: SoundRecord, target?: DrawableTarget): Promise<void> {
    return sounds.addSound(this, sound, target)
  }

  duplicateSound(index: number): Promise<void> {
    return sounds.duplicateSound(this, index)
  }

  renameSound(index: number, name: string): void {
    sounds.renameSound(this, index, name)
  }

  deleteSound(index: number): (() => void) | undefined {
    return sounds.deleteSound(this, index)
  }

  reorderSound(targetId: string, index: number, newIndex: number): boolean {
    return sounds.reorderSound(this, targetId, index, newIndex)
  }

  shareSoundToTarget(index: number, targetId: string): Promise<void> {
    return sounds.shareSoundToTarget(this, index, targetId)
  }

  getSoundBuffer(index: number, target = this.editingTarget): AudioBuffer | null {
    return sounds.getSoundBuffer(this, index, target)
  }

  updateSoundBuffer(
    index: number,
    buffer: AudioBuffer,
    bytes?: Uint8Array | ArrayBuffer | null,
    target = this.editingTarget,
  ): void {
    sounds.updateSoundBuffer(this, index, buffer, bytes, target)
  }

  playSound(soundId: string) {
    return playSound(this, soundId)
  }
}
