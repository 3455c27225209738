import { Emitter, type EventMap, type Listener } from '#common/emitter'
import { blockProfile } from './block-profile'
import type { DrawableTarget, TargetInfo } from './drawable-target'
import type { Profile } from './profile'
import { Runtime } from './runtime'
import { type PassedOnEvents, passedOnEvents } from './runtime-events'
import type { StageRenderer } from './stage-renderer'
import type { VariableValue } from './variable'

export type VirtualMachineEvents = PassedOnEvents & {
  targetsUpdate: [{ targetList: TargetInfo[]; editingTarget: string | null }]
  workspaceUpdate: [{ xml: string }]
}

/** The one object through which the screens reach the program model. */
export class VirtualMachine extends Emitter<VirtualMachineEvents> {
  readonly runtime: Runtime
  /** The target shown in the blocks workspace. */
  editingTarget: DrawableTarget | null = null

  constructor(profile: Profile = blockProfile) {
    super()
    this.runtime = new Runtime(profile)
    for (const name of passedOnEvents) this.#passOn(name)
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
  }

  stopAll(): void {
    this.emit('PROJECT_STOP_ALL')
    this.runtime.stopAll()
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
}
