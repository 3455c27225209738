import type { Runtime } from './runtime'
import { type CloudType, Variable, type VariableType } from './variable'

const cloudTypes: Partial<Record<VariableType, [own: CloudType, shared: CloudType]>> = {
  cloud_variable: ['pri_variable', 'pub_variable'],
  cloud_list: ['pri_list', 'pub_list'],
}

/** The project's cloud variables and lists, which belong to no target. */
export class CloudVariableManager {
  readonly variables: Record<string, Variable> = {}

  constructor(readonly runtime: Runtime) {}

  getVariables(): Record<string, Variable> {
    return this.variables
  }

  /** @param isPrivate each student has a value of their own */
  createCloudVariable(id: string, name: string, type: VariableType, isPrivate: boolean): void {
    const kinds = cloudTypes[type]
    if (!kinds || this.lookupCloudVariableById(id)) return
    this.variables[id] = new Variable(id, name, type, true, kinds[isPrivate ? 0 : 1])
  }

  renameCloudVariable(id: string, _type: VariableType, _oldName: string, newName: string): void {
    const variable = this.lookupCloudVariableById(id)
    if (!variable) return
    variable.name = newName
    this.runtime.monitorBlocks.renameVariable(variable, this.runtime)
    this.runtime.refreshMonitors()
  }

  deleteCloudVariable(id: string, _type: VariableType): void {
    if (!this.lookupCloudVariableById(id)) return
    delete this.variables[id]
    this.runtime.monitorBlocks.deleteBlock(id)
    this.runtime.requestRemoveMonitor(id)
  }

  lookupCloudVariableById(id: string): Variable | undefined {
    return Object.hasOwn(this.variables, id) ? this.variables[id] : undefined
  }

  hideRankingList(): void {
    this.runtime.emit('HIDE_RANKING_LIST')
  }

  reset(): void {
    for (const id of Object.keys(this.variables)) delete this.variables[id]
  }
}
