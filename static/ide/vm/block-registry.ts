import type { BlockOperation, BlockPackage, HatRecord, MonitoredBlock } from './block-package'
import type { DrawableTarget } from './drawable-target'
import {
  type CategoryInfo,
  categoryBlocksXML,
  convertExtension,
  operationsOf,
} from './extensions/convert-blocks'
import type { ExtensionInfo, Translate } from './extensions/extension'
import type { Profile } from './profile'
import { ProjectModel } from './project-model'
import type { Runtime } from './runtime'

/** Knows which operation runs for each kind of block, and which blocks start scripts. */
export abstract class BlockRegistry extends ProjectModel {
  readonly _primitives: Record<string, BlockOperation> = {}
  readonly _hats: Record<string, HatRecord> = {}
  readonly monitorBlockInfo: Record<string, MonitoredBlock> = {}
  /** The categories that extensions have brought, in the order in which they came. */
  readonly _blockInfo: CategoryInfo[] = []
  /** The texts of extensions in the page's language, by their ids. */
  messages: Record<string, string> = {}
  readonly #packages: BlockPackage[] = []
  readonly #missingOperations = new Set<string>()

  constructor(readonly profile: Profile) {
    super()
    // The packages may keep the runtime, but it is not complete yet.
    for (const Package of Object.values(profile.packages))
      this.registerPackage(new Package(this as never as Runtime))
  }

  /** An extension may come while the project is open: from then on its blocks run. */
  registerPackage(blockPackage: BlockPackage): void {
    this.#packages.push(blockPackage)
    for (const [opcode, operation] of Object.entries(blockPackage.getPrimitives?.() ?? {})) {
      this._primitives[opcode] = typeof operation === 'function' ? operation.bind(blockPackage) : operation
    }
    Object.assign(this._hats, blockPackage.getHats?.())
    Object.assign(this.monitorBlockInfo, blockPackage.getMonitored?.())
    // Scripts that were compiled without these blocks pass over them.
    for (const { blocks } of this.targets) blocks.resetCache()
  }

  readonly #translate: Translate = text =>
    typeof text === 'string' ? text : (this.messages[text.id] ?? text.default)

  _registerExtensionPrimitives(extension: ExtensionInfo): void {
    const category = convertExtension(extension, this.#translate)
    this._blockInfo.push(category)
    const { operations, hats } = operationsOf(category)
    this.registerPackage({ getPrimitives: () => operations, getHats: () => hats })
    this.emit('EXTENSION_ADDED', [...category.blocks, ...category.menus])
  }

  /** After a change of language. */
  _refreshExtensionPrimitives(extension: ExtensionInfo): void {
    const categories = this._blockInfo.filter(({ id }) => id === extension.id)
    for (const category of categories) Object.assign(category, convertExtension(extension, this.#translate))
    this.emit(
      'BLOCKSINFO_UPDATE',
      categories.flatMap(({ blocks, menus }) => [...blocks, ...menus]),
    )
  }

  /** The category's part of the palette. */
  getCategoryBlocksXML(category: CategoryInfo, withWrapper: boolean, isStage?: boolean): string {
    return categoryBlocksXML(category, withWrapper, isStage)
  }

  getOpcodeFunction(opcode: string): BlockOperation | undefined {
    return Object.hasOwn(this._primitives, opcode) ? this._primitives[opcode] : undefined
  }

  getIsHat(opcode: string): boolean {
    return Object.hasOwn(this._hats, opcode)
  }

  getIsEdgeActivatedHat(opcode: string): boolean {
    return this.getIsHat(opcode) && Boolean(this._hats[opcode]!.edgeActivated)
  }

  /** Whether a block of this kind does anything here: the palette offers no others. */
  knowsBlock(opcode: string): boolean {
    return this.getIsHat(opcode) || this.getOpcodeFunction(opcode) !== undefined
  }

  /** Blocks of other extensions stay in the project and are passed over. */
  reportMissingOperation(opcode: string): void {
    if (this.#missingOperations.has(opcode)) return
    this.#missingOperations.add(opcode)
    console.warn(`Could not find an operation for the block ${opcode}`)
  }

  /** Lets the block packages take away what they show for a target. */
  releaseTarget(target: DrawableTarget): void {
    for (const blockPackage of this.#packages) blockPackage.releaseTarget?.(target)
  }
}
