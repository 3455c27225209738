import { ContinuousToolbox } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import type { PaletteFlyout } from './flyout'
import type { PaletteSettings } from './settings'

interface CategoryDefinition {
  kind: string
  id?: string
  name?: string
  colour?: string
  custom?: string
  contents?: Blockly.utils.toolbox.FlyoutItemInfoArray
}

/** What the column at the left shows of a category, in the current language. */
function lookOf({ id, name = '', colour }: CategoryDefinition) {
  return [id, Blockly.utils.parsing.replaceMessageReferences(name), colour].join('\n')
}

/**
 * The palette. It is drawn anew only when told, by `updateToolbox` of the workspace or by `redraw`, and stays where it
 * was: edits in the workspace don't touch it.
 */
export abstract class PaletteToolbox extends ContinuousToolbox {
  constructor(workspace: Blockly.WorkspaceSvg) {
    super(workspace)
    this.convertToolboxItemToFlyoutItems = this.convertToolboxItemToFlyoutItems.bind(this)
  }

  private waiting?: ReturnType<typeof setTimeout>

  protected abstract settings(): PaletteSettings

  override getFlyout() {
    return super.getFlyout() as PaletteFlyout
  }

  override refreshSelection() {}

  /** Called for every place that the blocks are scrolled to; not for those on the way to a chosen category. */
  override selectCategoryByName(name: string) {
    if (!this.getFlyout().isGliding) super.selectCategoryByName(name)
  }

  override render(definition: Blockly.utils.toolbox.ToolboxInfo) {
    const place = this.getFlyout().isVisible() ? this.getPlace() : undefined
    const categories = (definition.contents as CategoryDefinition[]).filter(({ kind }) => kind === 'CATEGORY')
    const shown = this.categories()
    const column = shown.map(item => [item.getId(), item.getName(), item.toolboxItemDef_.colour].join('\n'))
    if (
      categories.length === shown.length &&
      categories.every((category, index) => lookOf(category) === column[index])
    )
      // Another sprite has other blocks in the same categories.
      for (const [index, { custom, contents = [] }] of categories.entries()) {
        shown[index]!.updateFlyoutContents(custom ?? { contents })
      }
    else {
      super.render(definition)
      const items = this.categories()
      const chosen = items.find(item => item.getId() === place?.category) ?? items[0]
      // The library would go on with the one that is gone, and nothing would be marked.
      if (this.selectedItem_ && chosen) this.selectItem_(null, chosen)
    }
    if (place) this.redraw(place, false)
  }

  private categories() {
    return this.getToolboxItems().filter(item => item instanceof Blockly.ToolboxCategory)
  }

  /** Any number of requests in one turn make one drawing, and none happens under a dragged block. */
  redrawSoon(delay = 0) {
    this.waiting ??= setTimeout(() => {
      this.waiting = undefined
      if (this.workspace_.isDragging()) this.redrawSoon(100)
      else this.redraw()
    }, delay)
  }

  override dispose() {
    clearTimeout(this.waiting)
    super.dispose()
  }

  /** Draws the blocks anew, with the same blocks of the same category in view. */
  redraw(place = this.getPlace(), isSameSprite = true) {
    clearTimeout(this.waiting)
    this.waiting = undefined
    const flyout = this.getFlyout()
    const goal = flyout.isGliding ? this.getSelectedItem() : null
    flyout.show(this.getToolboxItems().flatMap(this.convertToolboxItemToFlyoutItems), isSameSprite)
    // On its way to a category it goes on.
    if (goal instanceof Blockly.ToolboxCategory) return flyout.scrollToCategory(goal)
    const start = this.getCategoryPositionById(place.category)
    const within = place.offset <= 0 || place.offset < this.getCategoryLengthById(place.category)
    this.setFlyoutScrollPos(start + (within ? place.offset : 0))
  }

  private getPlace() {
    return { category: this.getSelectedCategoryId(), offset: this.getCategoryScrollOffset() }
  }

  getSelectedCategoryId(): string {
    return this.getSelectedItem()?.getId() ?? ''
  }

  /** How far the blocks are scrolled into the selected category. */
  getCategoryScrollOffset(): number {
    const workspace = this.getFlyout().getWorkspace()
    return -workspace.scrollY / workspace.scale - this.getCategoryPositionById(this.getSelectedCategoryId())
  }

  getCategoryPositionById(id: string): number {
    const item = this.getToolboxItemById(id)
    if (!(item instanceof Blockly.ToolboxCategory)) return 0
    return this.getFlyout().getCategoryScrollPosition(item.getName()) ?? 0
  }

  getCategoryLengthById(id: string): number {
    const categories = this.categories()
    const next = categories[categories.findIndex(item => item.getId() === id) + 1]
    const end = next ? this.getCategoryPositionById(next.getId()) : Number.POSITIVE_INFINITY
    return end - this.getCategoryPositionById(id)
  }

  setFlyoutScrollPos(position: number) {
    this.getFlyout().jumpTo(position)
  }

  scrollToCategoryById(id: string) {
    const item = this.getToolboxItemById(id)
    if (item?.isSelectable()) this.setSelectedItem(item)
  }

  protected override convertToolboxItemToFlyoutItems(
    item: Blockly.IToolboxItem,
  ): Blockly.utils.toolbox.FlyoutItemInfoArray {
    if (!(item instanceof Blockly.ToolboxCategory)) return []
    const definition = item.toolboxItemDef_
    const header: Record<string, unknown> = {
      kind: 'LABEL',
      text: item.getName(),
      'web-class': 'blockPaletteHeader',
    }
    if ('showStatusButton' in definition) header.extension = item.getId()
    const contents = item.getContents()
    const items =
      typeof contents === 'string'
        ? Blockly.utils.toolbox.convertFlyoutDefToJsonArray(
            this.settings().contentsOf(contents, this.workspace_),
          )
        : contents
    return [header as unknown as Blockly.utils.toolbox.LabelInfo, ...items]
  }
}
