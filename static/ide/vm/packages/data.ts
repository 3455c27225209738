import type { BlockPackage, NamedId, Operations } from '../block-package'
import type { BlockRecord } from '../block-records'
import type { BlockUtility } from '../engine/block-utility'
import { compiled, type Reporter } from '../engine/code'
import type { Frame } from '../engine/frame'
import { isEqual, LIST_ALL, LIST_INVALID, toListIndex, toNumber } from '../engine/values'
import { monitorList, type Scalar, type Variable } from '../variable'

/** More items would only fill the memory. */
const LIST_ITEM_LIMIT = 200_000

const itemsOf = (list: Variable) => list.value as Scalar[]

/** A block that changes a list, with the values of its inputs in the order of their names. */
const changesList = (names: string[], change: (items: Scalar[], first: unknown, second: unknown) => void) =>
  compiled((code, block) => {
    const slot = code.variable(block, 'LIST')
    const [first, second] = names.map(name => code.input(block, name)) as [Reporter?, Reporter?]
    code.step(frame => {
      const list = frame.variables[slot]!
      change(itemsOf(list), first?.(frame), second?.(frame))
      list._monitorUpToDate = false
    })
  })

/** A block that reads a list, with the value of its input when it has one. */
const readsList = (name: string | null, read: (items: Scalar[], value: unknown) => unknown) =>
  compiled((code, block) => {
    const slot = code.variable(block, 'LIST')
    const input = name === null ? null : code.input(block, name)
    return frame => read(itemsOf(frame.variables[slot]!), input?.(frame))
  })

/** Monitors show the list itself; programs read its items in a row, apart unless each is a single letter. */
function listContents({ variables, thread }: Frame, slot: number): unknown {
  const list = variables[slot]!
  if (thread.updateMonitor) return monitorList(list)
  const items = itemsOf(list)
  const areLetters = items.every(item => typeof item === 'string' && item.length === 1)
  return items.join(areLetters ? '' : ' ')
}

function deleteItem(items: Scalar[], index: unknown): void {
  const place = toListIndex(index, items.length)
  if (place === LIST_ALL) items.length = 0
  else if (place !== LIST_INVALID) items.splice(place - 1, 1)
}

function insertItem(items: Scalar[], item: unknown, index: unknown): void {
  const place = toListIndex(index, items.length + 1)
  if (typeof place !== 'number' || place > LIST_ITEM_LIMIT) return
  items.splice(place - 1, 0, item as Scalar)
  if (items.length > LIST_ITEM_LIMIT) items.pop()
}

/** Ticks or clears the box of the variable's monitor, which is made when there is none yet. */
const setMonitor = (fieldName: 'VARIABLE' | 'LIST', isShown: boolean) =>
  function showOrHide(args: { [name: string]: NamedId }, { runtime, target }: BlockUtility): void {
    const { id, name } = args[fieldName]!
    const type = fieldName === 'LIST' ? 'list' : ''
    const variable = target.lookupVariableById(id) ?? target.lookupVariableByNameAndType(name, type)
    if (!variable) return
    const { monitorBlocks } = runtime
    if (!monitorBlocks.getBlock(variable.id)) monitorBlocks.createBlock(monitorBlock(variable, fieldName))
    const owner = Object.hasOwn(target.variables, variable.id) && !target.isStage ? target : undefined
    monitorBlocks.changeBlock(
      { id: variable.id, element: 'checkbox', value: isShown, targetId: owner?.id },
      runtime,
    )
  }

function monitorBlock({ id, name, type }: Variable, fieldName: 'VARIABLE' | 'LIST'): BlockRecord {
  return {
    id,
    opcode: fieldName === 'LIST' ? 'data_listcontents' : 'data_variable',
    inputs: {},
    fields: { [fieldName]: { name: fieldName, id, value: name, variableType: type } },
    next: null,
    parent: null,
    topLevel: true,
    shadow: false,
    x: 0,
    y: 0,
  }
}

export class DataBlocks implements BlockPackage {
  getPrimitives() {
    return {
      data_variable: compiled((code, block) => {
        const slot = code.variable(block, 'VARIABLE')
        return frame => frame.variables[slot]!.value
      }),
      data_setvariableto: compiled((code, block) => {
        const slot = code.variable(block, 'VARIABLE')
        const value = code.input(block, 'VALUE')
        code.step(frame => {
          frame.variables[slot]!.value = value(frame) as Scalar
        })
      }),
      data_changevariableby: compiled((code, block) => {
        const slot = code.variable(block, 'VARIABLE')
        const change = code.input(block, 'VALUE')
        code.step(frame => {
          const variable = frame.variables[slot]!
          variable.value = toNumber(variable.value) + toNumber(change(frame))
        })
      }),
      data_showvariable: setMonitor('VARIABLE', true),
      data_hidevariable: setMonitor('VARIABLE', false),
      data_listcontents: compiled((code, block) => {
        const slot = code.variable(block, 'LIST')
        return frame => listContents(frame, slot)
      }),
      data_addtolist: changesList(['ITEM'], (items, item) => {
        if (items.length < LIST_ITEM_LIMIT) items.push(item as Scalar)
      }),
      data_deleteoflist: changesList(['INDEX'], deleteItem),
      data_deletealloflist: changesList([], items => {
        items.length = 0
      }),
      data_insertatlist: changesList(['ITEM', 'INDEX'], insertItem),
      // These two are what programs with lists do all the time, so they are written out.
      data_replaceitemoflist: compiled((code, block) => {
        const slot = code.variable(block, 'LIST')
        const [index, item] = [code.input(block, 'INDEX'), code.input(block, 'ITEM')]
        code.step(frame => {
          const list = frame.variables[slot]!
          const items = itemsOf(list)
          const place = toListIndex(index(frame), items.length)
          const value = item(frame) as Scalar
          if (typeof place === 'number') items[place - 1] = value
          list._monitorUpToDate = false
        })
      }),
      data_itemoflist: compiled((code, block) => {
        const slot = code.variable(block, 'LIST')
        const index = code.input(block, 'INDEX')
        return frame => {
          const items = itemsOf(frame.variables[slot]!)
          const place = toListIndex(index(frame), items.length)
          return typeof place === 'number' ? items[place - 1] : ''
        }
      }),
      data_itemnumoflist: readsList(
        'ITEM',
        (items, item) => items.findIndex(other => isEqual(other, item)) + 1,
      ),
      data_lengthoflist: readsList(null, items => items.length),
      data_listcontainsitem: readsList('ITEM', (items, item) => items.some(other => isEqual(other, item))),
      data_showlist: setMonitor('LIST', true),
      data_hidelist: setMonitor('LIST', false),
    } satisfies Operations
  }
}
