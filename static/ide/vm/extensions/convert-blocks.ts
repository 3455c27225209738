import { escapeXml } from '#common/xml-text'
import type { BlockOperation, HatRecord } from '../block-package'
import { ArgumentType } from '../variable'
import { type Colours, coloursOf } from './colours'
import type { ArgumentInfo, BlockInfo, BlockType, ExtensionInfo, Menu, Translate } from './extension'

/** The definition of a block, as the block library takes it. */
export type BlockJson = { type: string } & Record<string, unknown>

export interface ConvertedBlock {
  /** Missing for a separator. */
  info?: BlockInfo
  json?: BlockJson
  /** The block in the palette. */
  xml: string
}

/** A loaded extension as the palette shows it. */
export interface CategoryInfo extends Colours {
  id: string
  name: string
  showStatusButton?: boolean
  blockIconURI?: string
  menuIconURI?: string
  blocks: ConvertedBlock[]
  menus: { json: BlockJson }[]
}

/** As the block library numbers them. */
const shapes = { hexagonal: 1, rounded: 2, square: 3 }

interface TypeEntry {
  shadow?: string
  field?: string
  check?: string
}

const argumentTypes: Record<string, TypeEntry> = {
  [ArgumentType.ANGLE]: { shadow: 'math_angle', field: 'NUM' },
  [ArgumentType.BOOLEAN]: { check: 'Boolean' },
  [ArgumentType.COLOR]: { shadow: 'colour_picker', field: 'COLOUR' },
  [ArgumentType.NUMBER]: { shadow: 'math_number', field: 'NUM' },
  [ArgumentType.STRING]: { shadow: 'text', field: 'TEXT' },
  [ArgumentType.MATRIX]: { shadow: 'matrix', field: 'MATRIX' },
}

export function _makeExtensionMenuId(menuName: string, extensionId: string): string {
  return `${extensionId}_menu_${escapeXml(menuName)}`
}

export function convertExtension(extension: ExtensionInfo, translate: Translate): CategoryInfo {
  const { id, name, showStatusButton, blockIconURI, menuIconURI, blocks, menus = {} } = extension
  const category: CategoryInfo = {
    id,
    name: translate(name),
    showStatusButton,
    blockIconURI,
    menuIconURI,
    ...coloursOf(id),
    blocks: [],
    menus: [],
  }
  for (const [menuName, menu] of Object.entries(menus)) {
    category.menus.push({ json: convertMenu(menuName, menu, category, translate) })
  }
  for (const info of blocks) {
    try {
      category.blocks.push(
        info === '---' ? { xml: '<sep gap="36"/>' } : new BlockConverter(info, category, translate).convert(),
      )
    } catch (error) {
      console.warn('Error parsing block: ', info, error)
    }
  }
  return category
}

/** What the blocks of a category do when they run, by their opcodes. */
export function operationsOf({ blocks }: CategoryInfo) {
  const operations: Record<string, BlockOperation> = {}
  const hats: Record<string, HatRecord> = {}
  for (const { info, json } of blocks) {
    if (!info || !json) continue
    if (info.blockType !== 'EVENT') operations[json.type] = info.func
    if (startsScripts(info.blockType)) {
      hats[json.type] = {
        edgeActivated: info.isEdgeActivated,
        restartExistingThreads: info.shouldRestartExistingThreads,
      }
    }
  }
  return { operations, hats }
}

const startsScripts = (type: BlockType) => type === 'HAT' || type === 'EVENT'

/** The palette's blocks of a category, within the category's element or without it. */
export function categoryBlocksXML(category: CategoryInfo, withWrapper: boolean, isStage = false): string {
  const shown = category.blocks.filter(
    ({ info }) => !info?.hideFromPalette && !(isStage && info?.onlyForSprites),
  )
  const xml = shown.map(block => block.xml).join('\n')
  if (!withWrapper) return xml
  const { name, id, showStatusButton, color1, color2 } = category
  const status = showStatusButton ? ' showStatusButton="true"' : ''
  return `<category name="${escapeXml(name)}" id="${escapeXml(id)}"${status} colour="${color1}" secondaryColour="${color2}">${xml}</category>`
}

const colourJson = ({ color1, color2, color3 }: Colours) => ({
  colour: color1,
  colourSecondary: color2,
  colourTertiary: color3,
})

function convertMenu(name: string, menu: Menu, category: CategoryInfo, translate: Translate): BlockJson {
  const options =
    typeof menu === 'function'
      ? menu
      : menu.map(item => {
          const text = typeof item === 'object' && item && 'id' in item ? translate(item) : item
          if (typeof text === 'string') return [text, text]
          if (typeof text !== 'object' || text === null)
            throw new Error(`Can't interpret menu item: ${JSON.stringify(item)}`)
          return [translate(text.text), text.value]
        })
  return {
    message0: '%1',
    type: _makeExtensionMenuId(name, category.id),
    inputsInline: true,
    output: 'String',
    ...colourJson(category),
    outputShape: shapes.rounded,
    args0: [{ type: 'field_dropdown', name, options }],
  }
}

class BlockConverter {
  readonly #json: BlockJson
  readonly #inputs: string[] = []

  constructor(
    readonly info: BlockInfo,
    readonly category: CategoryInfo,
    readonly translate: Translate,
  ) {
    this.#json = {
      type: `${category.id}_${info.opcode}`,
      inputsInline: true,
      category: category.name,
      ...colourJson(category),
      extensions: ['scratch_extension'],
    }
  }

  convert(): ConvertedBlock {
    Object.assign(this.#json, this.#connections())
    this.#layOutLines()
    const type = escapeXml(this.#json.type)
    // A plain value can be shown on the stage; its block has the id of its monitor.
    const isPlain = this.info.blockType === 'REPORTER' && this.#inputs.length === 0
    if (isPlain) this.#json.hasMonitor = true
    const xml = `<block type="${type}"${isPlain ? ` id="${type}"` : ''}>${this.#inputs.join('')}</block>`
    return { info: this.info, json: this.#json, xml }
  }

  #connections(): object {
    const { info } = this
    const below = info.isTerminal ? {} : { nextStatement: null }
    switch (info.blockType) {
      case 'COMMAND':
        return { outputShape: shapes.square, previousStatement: null, ...below }
      case 'REPORTER':
        return { output: 'String', outputShape: shapes.rounded }
      case 'BOOLEAN':
        return { output: 'Boolean', outputShape: shapes.hexagonal }
      case 'HAT':
      case 'EVENT':
        info.isEdgeActivated ??= true
        return { outputShape: shapes.square, nextStatement: null }
      case 'CONDITIONAL':
      case 'LOOP':
        info.branchCount ||= 1
        return { outputShape: shapes.square, previousStatement: null, ...below }
    }
  }

  /** Texts and branches take turns, a line each. */
  #layOutLines(): void {
    const { text, branchCount = 0, blockType } = this.info
    const texts = Array.isArray(text) ? text : [text]
    let line = 0
    const add = (message: string, args: object[]) => {
      this.#json[`message${line}`] = message
      this.#json[`args${line}`] = args
      line++
    }
    for (let index = 0; index < Math.max(texts.length, branchCount); index++) {
      if (index < texts.length) {
        const args: object[] = []
        const place = (_: string, name: string) => `%${args.push(this.#input(name))}`
        add(this.translate(texts[index]).replaceAll(/\[(.+?)]/g, place), args)
      }
      if (index < branchCount) {
        add('%1', [{ type: 'input_statement', name: `SUBSTACK${index > 0 ? index + 1 : ''}` }])
      }
    }
    if (blockType !== 'LOOP') return
    this.#json[`lastDummyAlign${line}`] = 'RIGHT'
    const src = './static/blocks-media/repeat.svg'
    add('%1', [{ type: 'field_image', src, width: 24, height: 24, alt: '*', flip_rtl: true }])
  }

  #input(given: string): object {
    const name = given.replace(/[<"&]/, '_')
    const argument: ArgumentInfo = this.info.arguments?.[given] ?? {}
    const type: TypeEntry = argumentTypes[argument.type ?? ''] ?? {}
    this.#inputs.push(`<value name="${escapeXml(name)}">${this.#shadow(given, argument, type)}</value>`)
    return { type: 'input_value', name, ...(type.check && { check: type.check }) }
  }

  #shadow(name: string, { menu, defaultValue = '' }: ArgumentInfo, type: TypeEntry): string {
    const isNote = this.info.opcode === 'playNoteForBeats' && name === 'NOTE'
    const shadow = menu ? _makeExtensionMenuId(menu, this.category.id) : isNote ? 'math_note' : type.shadow
    if (!shadow) return ''
    const field = menu ?? type.field
    const value = typeof defaultValue === 'number' ? String(defaultValue) : this.translate(defaultValue)
    const content = field ? `<field name="${escapeXml(field)}">${escapeXml(value)}</field>` : ''
    return `<shadow type="${escapeXml(shadow)}">${content}</shadow>`
  }
}
