import type { BlockOperation } from '../block-package'
import { ArgumentType } from '../variable'

/** A text with its id in the page's catalogue, and the English wording for pages that have no other. */
export interface Message {
  id: string
  default: string
}
export type Text = string | Message
export type Translate = (text: Text) => string

export type BlockType = 'COMMAND' | 'REPORTER' | 'BOOLEAN' | 'HAT' | 'EVENT' | 'CONDITIONAL' | 'LOOP'

export interface ArgumentInfo {
  /** One of `ArgumentType`. */
  type?: string
  defaultValue?: Text | number
  /** The name of the menu to choose from. */
  menu?: string
}

export interface BlockInfo {
  opcode: string
  blockType: BlockType
  /** One for each line; `[NAME]` is the place of an argument. */
  text: Text | readonly Text[]
  arguments?: Record<string, ArgumentInfo>
  /** Nothing goes below it. */
  isTerminal?: boolean
  isEdgeActivated?: boolean
  shouldRestartExistingThreads?: boolean
  branchCount?: number
  /** Older works have it; new ones do without. */
  hideFromPalette?: boolean
  /** The palette of the stage lacks it. */
  onlyForSprites?: boolean
  func: BlockOperation
}

export type MenuItem = Text | { text: Text; value: string }
/** A function is asked for `[text, value]` each time the menu opens. */
export type Menu = readonly MenuItem[] | (() => [text: string, value: string][])

/** What an extension brings: a category of the palette. */
export interface ExtensionInfo {
  id: string
  name: Text
  showStatusButton?: boolean
  blockIconURI?: string
  menuIconURI?: string
  /** "---" parts two groups. */
  blocks: readonly (BlockInfo | '---')[]
  menus?: Record<string, Menu>
}

export interface Extension {
  getInfo(): ExtensionInfo
}

/** Writes the commands of one extension; their texts have the ids "EXTENSION.OPCODE". */
export const commandsOf =
  (extension: string) =>
  (
    opcode: string,
    english: string,
    func: BlockOperation,
    args: Record<string, ArgumentInfo> = {},
  ): BlockInfo => ({
    opcode,
    blockType: 'COMMAND',
    text: { id: `${extension}.${opcode}`, default: english },
    arguments: args,
    func,
  })

export const numberArgument = (defaultValue: number): ArgumentInfo => ({
  type: ArgumentType.NUMBER,
  defaultValue,
})

export const menuArgument = (menu: string, defaultValue: string): ArgumentInfo => ({
  type: ArgumentType.STRING,
  menu,
  defaultValue,
})
