import { type CloudDataRequest, CloudSocketClient, cloudIdentity, isIdentified } from './cloud-socket'
import type { Runtime } from './runtime'
import type { RankingEntry } from './runtime-events'
import { type CloudType, type Scalar, Variable, type VariableType, type VariableValue } from './variable'

const cloudTypes: Partial<Record<VariableType, [own: CloudType, shared: CloudType]>> = {
  cloud_variable: ['pri_variable', 'pub_variable'],
  cloud_list: ['pri_list', 'pub_list'],
}

/** Spelled so by the cloud-data server, as are the operations. */
interface CloudDataReply {
  type?: string
  variable_id?: string
  value?: VariableValue | null
  extend_data?: unknown
}

/** What may go out at any time; all else belongs to a run. */
const alwaysSent = ['var_create', 'var_delete', 'logout', 'var_syn']

/** Of the changes that wait for a connection the newest ones are kept. */
const mostWaiting = 1000

/**
 * The project's cloud variables and lists, which belong to no target. They never change here: what a program wants goes
 * to the server, and the new value comes with its answer.
 */
export class CloudVariableManager {
  static readonly LIST_ITEM_LIMIT = 200_000

  readonly variables: Record<string, Variable> = {}
  readonly webSocketManager: CloudSocketClient
  /** Frames that wait for the connection, oldest first. */
  dataCache: string[] = []
  onlineCount = 0
  rankingShow = false
  /** Variables that the server does not know yet, since the work or the student had no id. */
  readonly #undeclared = new Set<string>()

  constructor(readonly runtime: Runtime) {
    this.webSocketManager = new CloudSocketClient(runtime, this)
    console.log('CloudVariableManager create')
  }

  getVariables(): Record<string, Variable> {
    return this.variables
  }

  hasCloudVariables(): boolean {
    return Object.keys(this.variables).length > 0
  }

  lookupCloudVariableById(id: string | null | undefined): Variable | undefined {
    return typeof id === 'string' && Object.hasOwn(this.variables, id) ? this.variables[id] : undefined
  }

  lookupCloudVariableByNameAndType(name: unknown, type?: unknown): Variable | undefined {
    const wanted = typeof type === 'string' ? type : Variable.CLOUD_SCALAR_TYPE
    return Object.values(this.variables).find(variable => variable.name === name && variable.type === wanted)
  }

  /** @param isPrivate each student has a value of their own */
  createCloudVariable(id: string, name: string, type: VariableType, isPrivate: boolean): void {
    const kinds = cloudTypes[type]
    if (!kinds || this.lookupCloudVariableById(id)) return
    this.variables[id] = new Variable(id, name, type, true, kinds[isPrivate ? 0 : 1])
    this.#undeclared.add(id)
    this.declareVariables()
  }

  /** Tells the server of new variables. Called again when the work or the student has got an id. */
  declareVariables(): void {
    if (!isIdentified()) return
    for (const id of this.#undeclared) {
      const variable = this.lookupCloudVariableById(id)
      if (variable) this.#synchronize('var_create', variable)
    }
    this.#undeclared.clear()
  }

  renameCloudVariable(id: string, _type: VariableType, _oldName: string, newName: string): void {
    const variable = this.lookupCloudVariableById(id)
    if (!variable) return
    variable.name = newName
    this.runtime.monitorBlocks.renameVariable(variable, this.runtime)
    this.runtime.refreshMonitors()
  }

  /** @param type as the blocks workspace names it */
  deleteCloudVariable(id: string, type: VariableType): void {
    const variable = this.lookupCloudVariableById(id)
    if (!variable) return
    if (!this.#undeclared.delete(id)) this.synchronizeData('var_delete', type, id, variable.cloudVersion)
    delete this.variables[id]
    this.runtime.monitorBlocks.deleteBlock(id)
    this.runtime.requestRemoveMonitor(id)
  }

  /** Asks for the present values. New variables bring theirs anyway. */
  synVariables(): void {
    if (!isIdentified()) return
    console.log('vars: ', Object.keys(this.variables))
    for (const variable of Object.values(this.variables)) this.#synchronize('var_syn', variable)
  }

  synSetCloudVariable(id: string, value: unknown): void {
    this.#change('var_set', id, value)
  }

  synChangeCloudVariable(id: string, amount: unknown): void {
    this.#change('var_add', id, amount)
  }

  synAppendCloudList(id: string, item: unknown): void {
    if (this.#itemCount(id) < CloudVariableManager.LIST_ITEM_LIMIT) this.#change('list_append', id, item)
  }

  synDeleteIndexCloudList(id: string, index: number): void {
    this.#change('list_delete_index', id, index)
  }

  synDeleteAllCloudList(id: string): void {
    this.#change('list_delete_all', id)
  }

  synInsertIndexCloudList(id: string, index: number, item: unknown): void {
    if (index > CloudVariableManager.LIST_ITEM_LIMIT) return
    if (this.#itemCount(id) > CloudVariableManager.LIST_ITEM_LIMIT) {
      ;(this.lookupCloudVariableById(id)!.value as Scalar[]).pop()
    }
    this.#change('list_insert_index', id, index, item)
  }

  synReplaceIndexCloudList(id: string, index: number, item: unknown): void {
    this.#change('list_replace_index', id, index, item)
  }

  #itemCount(id: string): number {
    return (this.lookupCloudVariableById(id)?.value as Scalar[] | undefined)?.length ?? 0
  }

  #change(operation: string, id: string, ...values: unknown[]): void {
    const variable = this.lookupCloudVariableById(id)
    if (!variable) return
    variable._monitorUpToDate = false
    this.#synchronize(operation, variable, ...values)
    // A loop around it pauses as after a move, and does not send thousands of frames in a step.
    this.runtime.requestRedraw()
  }

  #synchronize(operation: string, { cloudType, id, cloudVersion }: Variable, ...values: unknown[]): void {
    this.synchronizeData(operation, cloudType, id, cloudVersion, ...values)
  }

  /** @param order "true" for the lowest value first */
  getRankingList(id: string, order: unknown): void {
    this.synchronizeData('ranking_list', 'pri_variable', id, 0, order)
    this.rankingShow = true
    this.runtime.requestRedraw()
  }

  updateRankingList(ranking: RankingEntry[]): void {
    if (this.rankingShow) this.runtime.emit('UPDATE_RANKING_LIST', ranking)
  }

  hideRankingList(): void {
    this.rankingShow = false
    this.runtime.emit('HIDE_RANKING_LIST')
  }

  isRankingShowing(): boolean {
    return this.rankingShow
  }

  getOnlineCount(): number {
    return this.onlineCount
  }

  /** The program starts. */
  clientLogin(): void {
    this.synchronizeData('login', '', '')
    this.onlineCount = 1
  }

  /** The program has ended. */
  clientLogout(): void {
    if (!this.webSocketManager.websocket_open) return
    this.synchronizeData('logout', '', '')
    this.onlineCount = 0
    this.webSocketManager.resetConnect()
  }

  /** Another project takes over. */
  reset(): void {
    this.webSocketManager.resetConnect()
    for (const id of Object.keys(this.variables)) delete this.variables[id]
    this.#undeclared.clear()
    this.dataCache = []
    this.onlineCount = 0
    this.rankingShow = false
  }

  /** Values go out as text. */
  synchronizeData(
    opt_type: string,
    variable_type: string | undefined,
    variable_id: string,
    variable_version?: number,
    first?: unknown,
    second?: unknown,
  ): void {
    const text = (value: unknown) => (value === undefined ? undefined : String(value))
    this.send(
      JSON.stringify({
        opt_type,
        variable_type,
        variable_id,
        variable_version,
        ...cloudIdentity(),
        opt_value_first: text(first),
        opt_value_second: text(second),
      } satisfies CloudDataRequest),
    )
  }

  send(frame: string): void {
    // Where nothing runs there are no values to share.
    if (!this.runtime.profile.runsPrograms) return
    const { opt_type } = JSON.parse(frame) as CloudDataRequest
    if (!alwaysSent.includes(opt_type) && !this.runtime.runningState) {
      this.runtime.emit('SHOW_TOAST', '调试模式下无法修改云变量或者云列表')
    } else if (this.webSocketManager.websocket_open) this.webSocketManager.sentMessage(frame)
    else {
      this.#keep(frame)
      this.webSocketManager.initSocket()
    }
  }

  #keep(frame: string): void {
    this.dataCache.push(frame)
    const isChange = (kept: string) =>
      !alwaysSent.some(operation => kept.startsWith(`{"opt_type":"${operation}"`))
    if (this.dataCache.length <= mostWaiting || this.dataCache.filter(isChange).length <= mostWaiting) return
    this.dataCache.splice(this.dataCache.findIndex(isChange), 1)
  }

  /** Each frame is asked again whether it may go: the run that it belongs to may be over. */
  websocketConnected(): void {
    console.log('websocket opened: ', this.dataCache)
    for (const frame of this.dataCache.splice(0)) this.send(frame)
  }

  received(message: string): void {
    let reply: CloudDataReply
    try {
      reply = JSON.parse(message) ?? {}
    } catch (error) {
      console.log('received data is not json object: ', error)
      return
    }
    const { type, extend_data } = reply
    if (type === 'var_update' || type === 'var_create') this.#take(reply)
    if (type === 'var_create' || type === 'var_delete') this.webSocketManager.resetConnect()
    if (type === 'ranking_list' && Array.isArray(extend_data)) this.updateRankingList(extend_data)
    if (type === 'online_count') {
      const count = Number.parseInt(String(extend_data), 10)
      if (count >= 0) this.onlineCount = count
    }
  }

  #take({ variable_id, value }: CloudDataReply): void {
    const variable = this.lookupCloudVariableById(variable_id)
    if (!variable || value === undefined || value === null || value === '') return
    const isList = variable.type === Variable.CLOUD_LIST_TYPE
    // Programs count on a list's being one.
    if (isList !== Array.isArray(value)) return
    variable.value = value
    variable._monitorUpToDate = false
  }
}
