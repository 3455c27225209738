import { Emitter } from '#common/emitter'
import type { AssetStore } from './asset-store'
import { BlockContainer } from './block-container'
import { markTargets } from './broadcast-marks'
import { MAX_CLONES } from './clone-limit'
import type { BitmapAdapter, SvgAdapter } from './costume'
import type { DrawableTarget } from './drawable-target'
import { freeName } from './free-name'
import { LAYER_GROUPS } from './layer-groups'
import {
  type MonitorChange,
  type MonitorMap,
  type MonitorRecord,
  sameMonitors,
  updateMonitor,
} from './monitors'
import type { RuntimeEvents } from './runtime-events'
import type { AudioEngine } from './sound'
import type { StageRenderer } from './stage-renderer'
import { Variable, type VariableType } from './variable'

/** Spelled so by the IDE of a teacher. */
export type StageMode = 'landscape_4_3' | 'landscape_16_9' | 'portrait'

/** Scroll and zoom of the blocks workspace, by target id. */
export type WorkspaceMetrics = Record<string, { scrollX: number; scrollY: number; scale: number }>

/** A connection to a device that an extension talks to. */
export interface ExtensionDevice {
  startDeviceScan(): void
  connectDevice(peripheralId: string): void
  disconnectSession(): void
  getPeripheralIsConnected(): boolean
}

/** What the location blocks know of the student's place, until the program pauses. */
export interface LocationPackage {
  clearLocationInfo(): void
}

/** Looks for movement in the camera's picture while programs run. */
export interface VideoDetection {
  startLoop(): void
  pauseLoop(): void
}

/** The project as a whole: its targets, monitors and attributes, and what the page has attached to it. */
export abstract class ProjectModel extends Emitter<RuntimeEvents> {
  static readonly MAX_CLONES = MAX_CLONES

  /** The stage, the sprites and the clones, in the order in which they are drawn after a stop. */
  targets: DrawableTarget[] = []
  _editingTarget: DrawableTarget | undefined
  /** Blocks of the palette, which can be clicked too. */
  readonly flyoutBlocks = new BlockContainer(true)
  /** Blocks whose values the monitors show. */
  readonly monitorBlocks = new BlockContainer(true)

  isStageSizeLock = false
  isHideLockBlocks = false
  hasMouseBlocks = false
  hasKeyboardBlocks = false
  _stageSize: [number, number] = [960, 720]
  _stageMode: StageMode = 'landscape_4_3'
  _projectName = '塔沃米优'
  _workspaceMetrics: WorkspaceMetrics = {}
  _cacheWorkspaceMetrics: WorkspaceMetrics = {}
  _websocketHost = ''
  _cloneCounter = 0
  _monitorState: MonitorMap = new Map()
  _prevMonitorState: MonitorMap = new Map()
  readonly extensionDevices: Record<string, ExtensionDevice> = {}

  _scratchLocation: LocationPackage | undefined
  _extensionVideo: VideoDetection | undefined

  renderer: StageRenderer | undefined
  audioEngine: AudioEngine | undefined
  storage: AssetStore | undefined
  v2SvgAdapter: SvgAdapter | undefined
  v2BitmapAdapter: BitmapAdapter | undefined

  get STAGE_WIDTH(): number {
    return this._stageSize[0]
  }

  get STAGE_HEIGHT(): number {
    return this._stageSize[1]
  }

  setStageSize(size?: [number, number]): void {
    if (size && (size[0] !== this.STAGE_WIDTH || size[1] !== this.STAGE_HEIGHT)) this._stageSize = size
  }

  /** True when the mode changed. */
  setStageMode(mode: StageMode): boolean {
    if (mode === this._stageMode) return false
    this._stageMode = mode
    return true
  }

  setProjectName(name: string): void {
    if (name) this._projectName = name
  }

  getProjectName(): string {
    return this._projectName
  }

  setWorkspaceMetrics(metrics: WorkspaceMetrics): void {
    this._workspaceMetrics = metrics
  }

  getWorkspaceMetrics(): WorkspaceMetrics {
    return this._workspaceMetrics
  }

  setCacheWorkspaceMetrics(metrics: WorkspaceMetrics): void {
    this._cacheWorkspaceMetrics = metrics
  }

  getCacheWorkspaceMetrics(): WorkspaceMetrics {
    return this._cacheWorkspaceMetrics
  }

  setWebsocketHost(address: string): void {
    this._websocketHost = address
  }

  getWebsocketHost(): string {
    return this._websocketHost
  }

  getMonitorState(): MonitorMap {
    return this._monitorState
  }

  requestAddMonitor(record: MonitorRecord): void {
    if (!this.requestUpdateMonitor(record)) {
      this._monitorState = new Map(this._monitorState).set(record.id, record)
    }
  }

  /** False when there is no such monitor. Fields without a value keep the old one. */
  requestUpdateMonitor(change: MonitorChange): boolean {
    this._monitorState = updateMonitor(this._monitorState, change)
    return this._monitorState.has(change.id)
  }

  requestRemoveMonitor(id: string): void {
    this.#keepMonitors(record => record.id !== id)
  }

  requestRemoveMonitorByTargetId(targetId: string): void {
    this.#keepMonitors(record => record.targetId !== targetId)
  }

  #keepMonitors(isKept: (record: MonitorRecord) => boolean): void {
    const kept = [...this._monitorState].filter(([, record]) => isKept(record))
    if (kept.length < this._monitorState.size) this._monitorState = new Map(kept)
  }

  requestHideMonitor(id: string): boolean {
    return this.requestUpdateMonitor({ id, visible: false })
  }

  requestShowMonitor(id: string): boolean {
    return this.requestUpdateMonitor({ id, visible: true })
  }

  /** What monitors have shown of a clone they show of its sprite when the clone has gone. */
  passMonitors(cloneId: string, sprite: DrawableTarget | undefined): void {
    if (!sprite) return
    for (const { id, targetId } of this._monitorState.values()) {
      if (targetId !== cloneId) continue
      this.requestUpdateMonitor({ id, targetId: sprite.id })
      const block = this.monitorBlocks.getBlock(id)
      if (block) block.targetId = sprite.id
    }
  }

  /** The places at which the stage shows the monitors are saved with the project. */
  updateMonitorsLocation(layout: Record<string, { upperStart: { x: number; y: number } }>): void {
    for (const [id, { upperStart }] of Object.entries(layout)) {
      this.requestUpdateMonitor({ id, x: upperStart.x, y: upperStart.y })
    }
  }

  /** Tells the screens of a changed monitor, once. */
  announceMonitors(): void {
    if (sameMonitors(this._monitorState, this._prevMonitorState)) return
    this._prevMonitorState = this._monitorState
    this.emit('MONITORS_UPDATE', this._monitorState)
  }

  getTargetById(id: string): DrawableTarget | undefined {
    return this.targets.find(target => target.id === id)
  }

  getTargetByDrawableId(drawableId: number): DrawableTarget | undefined {
    return this.targets.find(target => target.drawableID === drawableId)
  }

  getSpriteTargetByName(name: string): DrawableTarget | undefined {
    return this.targets.find(target => !target.isStage && target.sprite.name === name)
  }

  getTargetForStage(): DrawableTarget | undefined {
    return this.targets.find(target => target.isStage)
  }

  getEditingTarget(): DrawableTarget | undefined {
    return this._editingTarget
  }

  /**
   * Whose blocks were edited: by the time that an edit is told, another target may be shown. Those of the palette count
   * as the edited target's.
   */
  getTargetOfBlocks(blocks: BlockContainer): DrawableTarget | undefined {
    const edited = this.getEditingTarget()
    if (edited?.blocks === blocks) return edited
    return this.targets.find(target => target.isOriginal && target.blocks === blocks) ?? edited
  }

  /** Every name of the type that somebody uses: a new global variable must not look like a sprite's own. */
  getAllVarNamesOfType(type: VariableType): string[] {
    return this.targets.flatMap(target => target.getAllVariableNamesInScopeByType(type, true))
  }

  createNewGlobalVariable(name: string, id?: string, type?: VariableType): Variable {
    const kind = typeof type === 'string' ? type : Variable.SCALAR_TYPE
    const variable = new Variable(id, freeName(name, this.getAllVarNamesOfType(kind)), kind)
    const stage = this.getTargetForStage()
    if (stage) stage.variables[variable.id] = variable
    return variable
  }

  changeCloneCounter(change: number): void {
    this._cloneCounter += change
  }

  clonesAvailable(): boolean {
    return this._cloneCounter < MAX_CLONES
  }

  fireTargetWasCreated(target: DrawableTarget, original?: DrawableTarget): void {
    this.emit('targetWasCreated', target, original)
  }

  fireTargetWasRemoved(target: DrawableTarget): void {
    this.emit('targetWasRemoved', target)
  }

  /** Marks the sprites that send or receive a message, for the sprite list. */
  handleBroadcastTarget(action: string, message?: { id_?: string } | string): void {
    const id = typeof message === 'object' ? message.id_ : message
    const name = id && this.getTargetForStage()?.lookupVariableById(id)?.name
    if (markTargets(this.targets, action, name)) this.emit('TARGETS_UPDATE')
  }

  registerExtensionDevice(extensionId: string, device: ExtensionDevice): void {
    this.extensionDevices[extensionId] = device
  }

  startDeviceScan(extensionId: string): void {
    this.extensionDevices[extensionId]?.startDeviceScan()
  }

  connectToPeripheral(extensionId: string, peripheralId: string): void {
    this.extensionDevices[extensionId]?.connectDevice(peripheralId)
  }

  disconnectExtensionSession(extensionId: string): void {
    this.extensionDevices[extensionId]?.disconnectSession()
  }

  getPeripheralIsConnected(extensionId: string): boolean {
    return this.extensionDevices[extensionId]?.getPeripheralIsConnected() ?? false
  }

  setLocationObject(locationPackage: LocationPackage): void {
    this._scratchLocation = locationPackage
  }

  setExtensionVideo(detection: VideoDetection): void {
    this._extensionVideo = detection
  }

  attachRenderer(renderer: StageRenderer): void {
    this.renderer = renderer
    renderer.setLayerGroupOrdering(LAYER_GROUPS)
  }

  attachAudioEngine(engine: AudioEngine): void {
    this.audioEngine = engine
  }

  attachStorage(storage: AssetStore): void {
    this.storage = storage
  }

  attachV2SVGAdapter(adapter: SvgAdapter): void {
    this.v2SvgAdapter = adapter
  }

  attachV2BitmapAdapter(adapter: BitmapAdapter): void {
    this.v2BitmapAdapter = adapter
  }
}
