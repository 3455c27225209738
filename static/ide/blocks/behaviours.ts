/*
 * Gathers by opcode what some blocks do beyond their definition. The stop block gains or loses its
 * lower connection with the chosen option and saves that as a mutation. The "of" block offers
 * properties that suit the object in its input. Others only get a context menu, and those of
 * procedures and declarations are merged in from their own modules.
 */
import * as Blockly from 'blockly/core'
import type { Opcode } from '#common/blocks/table'
import type { MenuName } from './context-menus'
import type { FieldMenu, MenuEntry } from './fields/menu'
import { messageText } from './messages'
import { procedureBehaviours } from './procedures/blocks'
import { declarationBehaviours } from './procedures/declaration'

/** What single blocks do beyond their row. `init` runs after the block has been built. */
export type Behaviour<B = Blockly.BlockSvg> = Partial<Omit<B, keyof Blockly.BlockSvg>> &
  ThisType<B> & {
    init?(): void
    onchange?(event: Blockly.Events.Abstract): void
    mutationToDom?(): Element
    domToMutation?(mutation: Element): void
  }

export type Behaviours = { [O in Opcode]?: Behaviour }

/** Spelled so in project files. */
function nextMutation(hasNext: boolean): Element {
  const mutation = Blockly.utils.xml.createElement('mutation')
  mutation.setAttribute('hasnext', String(hasNext))
  return mutation
}

/** "Other scripts" goes on afterwards, so blocks may follow; everything else ends the script. */
const stop: Behaviour = {
  init() {
    this.getField('STOP_OPTION')!.setValidator((option: string) => {
      const goesOn = option.startsWith('other scripts')
      // Between two options that both end the script the shape stays, so there is nothing to
      // unplug or to record.
      if (goesOn === !!this.nextConnection) return option
      // Blockly throws when a next connection is removed while a block hangs on it, so what
      // follows is let go first.
      this.getNextBlock()?.unplug()
      this.setNextStatement(goesOn)
      // Changing the shape records nothing by itself, so undo needs this event. Choosing "other
      // scripts" gives `hasnext` "false" before and "true" after, and undo hands the old text to
      // `domToMutation`.
      const [before, after] = [!goesOn, goesOn].map(hasNext => Blockly.Xml.domToText(nextMutation(hasNext)))
      Blockly.Events.fire(new Blockly.Events.BlockChange(this, 'mutation', null, before, after))
      return option
    })
  },
  mutationToDom() {
    return nextMutation(!!this.nextConnection)
  },
  domToMutation(mutation) {
    // A missing attribute counts as false, and the block ends its script.
    this.setNextStatement(mutation.getAttribute('hasnext') === 'true')
  },
}

const stageProperties: [string, string][] = [
  ['SENSING_OF_BACKDROP', 'backdrop #'],
  ['SENSING_OF_BACKDROP_NAME', 'backdrop name'],
  ['SENSING_OF_VOLUME', 'volume'],
]

/** The stage has other properties than a sprite. */
const of: Behaviour = {
  init() {
    const property = this.getField('PROPERTY') as FieldMenu
    // Kept before `entriesOf` is replaced below, because the replacement still calls it for
    // sprites.
    const ofSprite = property.entriesOf
    const ofStage = stageProperties.map(([text, value]): MenuEntry => [messageText(text), value])
    property.entriesOf = () => {
      // A new block asks about the stage, the first entry of its menu.
      const object = this.getInputTargetBlock('OBJECT')?.getField('OBJECT')
      return !object || object.getValue() === '_stage_' ? ofStage : ofSprite()
    }
    property.chooseFirst()
  },
  onchange(event) {
    const object = this.getInputTargetBlock('OBJECT')
    // The object's menu is a block of its own inside the input, so its changes arrive under that
    // block's id and not under this one's.
    if (!(event instanceof Blockly.Events.BlockChange) || !object || event.blockId !== object.id) return
    const property = this.getField('PROPERTY') as FieldMenu
    const group = Blockly.Events.getGroup()
    // Events arrive after the edit that caused them. In the group of that edit, a property changed
    // here is undone together with the object; the group that was current is put back afterwards.
    Blockly.Events.setGroup(event.group)
    if (!property.isListed()) property.chooseFirst()
    Blockly.Events.setGroup(group)
  },
}

/** Adds the menu that is registered under a name. */
const withMenu = (name: MenuName): Behaviour => ({
  init() {
    // Blockly throws if the name is not registered yet, so the menus must be there before such a
    // block is built. `false` means no mutator: the extension may not touch the mutation methods.
    Blockly.Extensions.apply(name, this, false)
  },
})

/**
 * Can be asked for any block type and then may give undefined, while `satisfies` still refuses a
 * key written here that is no opcode.
 */
export const behaviours: Record<string, Behaviour | undefined> = {
  event_broadcast: withMenu('contextMenu_broadcast'),
  event_broadcastandwait: withMenu('contextMenu_broadcast'),
  event_whenbroadcastreceived: withMenu('contextMenu_broadcast'),
  data_variable: withMenu('contextMenu_getVariableBlock'),
  data_listcontents: withMenu('contextMenu_getListBlock'),
  data_variable_cloud: withMenu('contextMenu_getCloudVariableBlock'),
  data_listcontents_cloud: withMenu('contextMenu_getCloudListBlock'),
  control_stop: stop,
  sensing_of: of,
  ...procedureBehaviours,
  ...declarationBehaviours,
} satisfies Behaviours
