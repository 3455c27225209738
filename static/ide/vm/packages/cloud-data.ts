/*
 * Gives the blocks for cloud variables, cloud lists and the ranking list their operations.
 * Reporters read what the runtime's cloud manager holds at that moment, while commands that change
 * data hand the manager a request and do not touch the held values themselves. Places in a list
 * count from 1 and are checked against the held list before a request goes out. Showing and hiding
 * of monitors is left to `setMonitor`.
 */
import type { BlockPackage, Operations } from '../block-package'
import type { FieldRecord } from '../block-records'
import type { CloudVariableManager } from '../cloud-variables'
import type { DrawableTarget } from '../drawable-target'
import { commandBlock, compiled, reporterBlock } from '../engine/code'
import type { Thread } from '../engine/thread'
import { findItem, LIST_ALL, LIST_INVALID, toListIndex } from '../engine/values'
import { monitorList, type Scalar, type Variable } from '../variable'
import { listText } from './data'
import { setMonitor } from './show-variables'

const cloudOf = ({ runtime }: DrawableTarget): CloudVariableManager => runtime.getCloudVarManager()

/** Monitors that come out of a file know their variable by its name alone. */
function variableOf(target: DrawableTarget, { id, value }: FieldRecord, type?: string): Variable | undefined {
  // The id decides when the manager knows it; otherwise the field's `value` is taken as the name.
  // `type` narrows that second search and stays undefined for plain variables.
  const manager = cloudOf(target)
  return manager.lookupCloudVariableById(id) ?? manager.lookupCloudVariableByNameAndType(value, type)
}

/** Undefined without such a list. */
const itemsOf = (target: DrawableTarget, { id }: FieldRecord) =>
  cloudOf(target).lookupCloudVariableById(id)?.value as Scalar[] | undefined

/**
 * Gives two kinds of answer: a thread that updates a monitor gets the list in the monitor's form,
 * any other thread gets it as text.
 */
function listContents({ target, updateMonitor }: Thread, field: FieldRecord): unknown {
  // The type matters when only the name is known, since it asks for a list and not for a variable
  // of the same name.
  const list = variableOf(target, field, 'cloud_list')
  if (!list) return ''
  return updateMonitor ? monitorList(list) : listText(list.value as Scalar[])
}

/** A block that changes a list at a place, when the list has that place. */
const changesItem = (
  change: (manager: CloudVariableManager, id: string, place: number, item: Scalar) => void,
  room = 0,
) =>
  commandBlock(
    (target, list: FieldRecord, index, item) => {
      // Looked up by id alone, so a field that could be matched only by its name changes nothing.
      const items = itemsOf(target, list)
      // `room` widens the range of places. With three items, replacing passes 3 as the length and
      // inserting passes 4, so that an item can go in behind the last one.
      const place = items ? toListIndex(index, items.length + room) : LIST_INVALID
      // An answer that is not a number makes no request.
      if (typeof place === 'number') change(cloudOf(target), list.id!, place, item)
    },
    'CLOUD_LIST',
    'INDEX',
    'ITEM',
  )

/** Values that live on the server: programs read what came last, and ask for changes. */
export class CloudDataBlocks implements BlockPackage {
  constructor() {
    console.log('Scratch3CloudDataBlocks')
  }

  /**
   * The keys are the blocks' opcodes. The names behind a function are the block's arguments,
   * handed over in that order after the target, so the order of names and parameters must be
   * changed together.
   */
  getPrimitives() {
    return {
      data_variable_cloud: reporterBlock(
        (target, variable: FieldRecord) => variableOf(target, variable)?.value ?? '',
        'CLOUD_VARIABLE',
      ),
      data_setvariableto_cloud: commandBlock(
        (target, { id }: FieldRecord, value) => cloudOf(target).synSetCloudVariable(id!, value),
        'CLOUD_VARIABLE',
        'VALUE',
      ),
      data_changevariableby_cloud: commandBlock(
        (target, { id }: FieldRecord, amount) => cloudOf(target).synChangeCloudVariable(id!, amount),
        'CLOUD_VARIABLE',
        'VALUE',
      ),
      data_showvariable_cloud: setMonitor('CLOUD_VARIABLE', true),
      data_hidevariable_cloud: setMonitor('CLOUD_VARIABLE', false),

      data_listcontents_cloud: compiled((code, { fields }) => ({
        js: `${code.constant(listContents)}(t, ${code.constant(fields.CLOUD_LIST)})`,
      })),
      data_addtolist_cloud: commandBlock(
        (target, { id }: FieldRecord, item) => cloudOf(target).synAppendCloudList(id!, item),
        'CLOUD_LIST',
        'ITEM',
      ),
      data_deleteoflist_cloud: commandBlock(
        (target, list: FieldRecord, index) => {
          // A list that cannot be found counts as one of length 0.
          const place = toListIndex(index, itemsOf(target, list)?.length ?? 0)
          // Deleting everything is a request of its own; without this branch the marker for "all"
          // would be sent as if it were a place.
          if (place === LIST_ALL) cloudOf(target).synDeleteAllCloudList(list.id!)
          else if (place !== LIST_INVALID) cloudOf(target).synDeleteIndexCloudList(list.id!, place)
        },
        'CLOUD_LIST',
        'INDEX',
      ),
      data_deletealloflist_cloud: commandBlock(
        (target, { id }: FieldRecord) => cloudOf(target).synDeleteAllCloudList(id!),
        'CLOUD_LIST',
      ),
      data_insertatlist_cloud: changesItem((manager, ...item) => manager.synInsertIndexCloudList(...item), 1),
      data_replaceitemoflist_cloud: changesItem((manager, ...item) =>
        manager.synReplaceIndexCloudList(...item),
      ),
      data_itemoflist_cloud: reporterBlock(
        (target, list: FieldRecord, index) => {
          // A missing list is treated as an empty one. Places count from 1 and arrays from 0, so
          // place 3 reads index 2.
          const items = itemsOf(target, list) ?? []
          const place = toListIndex(index, items.length)
          return typeof place === 'number' ? items[place - 1] : ''
        },
        'CLOUD_LIST',
        'INDEX',
      ),
      data_itemnumoflist_cloud: reporterBlock(
        (target, list: FieldRecord, item) => {
          // `findItem` counts from 0, so an item at index 2 is reported as 3. A missing list gives
          // an empty text, while an empty list still gives a number.
          const items = itemsOf(target, list)
          return items ? findItem(items, item) + 1 : ''
        },
        'CLOUD_LIST',
        'ITEM',
      ),
      data_lengthoflist_cloud: reporterBlock(
        (target, list: FieldRecord) => itemsOf(target, list)?.length ?? '',
        'CLOUD_LIST',
      ),
      data_listcontainsitem_cloud: reporterBlock(
        (target, list: FieldRecord, item) => findItem(itemsOf(target, list) ?? [], item) >= 0,
        'CLOUD_LIST',
        'ITEM',
      ),
      data_showlist_cloud: setMonitor('CLOUD_LIST', true),
      data_hidelist_cloud: setMonitor('CLOUD_LIST', false),

      data_show_ranking_list: commandBlock(
        (target, { id }: FieldRecord, order) => cloudOf(target).getRankingList(id!, order),
        'CLOUD_VARIABLE',
        'TYPE',
      ),
      data_hide_ranking_list: commandBlock(target => cloudOf(target).hideRankingList()),
      data_ranking_list_showing: reporterBlock(target => cloudOf(target).isRankingShowing()),
      data_online_count: reporterBlock(target => cloudOf(target).getOnlineCount()),
    } satisfies Operations
  }
}
