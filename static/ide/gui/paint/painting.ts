import paper from 'paper/dist/paper-core'
import { boardAsSeen, putDown } from '#ide/paint/bitmap/floating-pictures'
import { convertToBitmap, convertToVector } from '#ide/paint/bitmap/to-bitmap-and-back'
import { getGuideLayer, setupLayers } from '#ide/paint/board-layers'
import * as board from '#ide/paint/board-view'
import {
  bitmapImage,
  type CostumeImage,
  clearBoard,
  isVector,
  readCostume,
  readMaterial,
  type StoredCostume,
  type StoredPicture,
  vectorImage,
} from '#ide/paint/costume-on-board'
import { hasEmptyPicture, isEmptied, watchPixels } from '#ide/paint/emptied'
import type { PaintFormat } from '#ide/paint/formats'
import * as arrange from '#ide/paint/group-and-order'
import * as selection from '#ide/paint/selection'
import { colorSelection, selectionColors } from '#ide/paint/selection-colors'
import type { PaintSettings, PaintTool, Studio } from '#ide/paint/studio'
import { listenToPointer } from '#ide/paint/tools/pointer-events'
import { deletePoints } from '#ide/paint/tools/reshape-tool'
import { counterpart, selectingModes, type ToolMode, tools } from '#ide/paint/tools/tools'
import {
  noUndo,
  performSnapshot,
  restore,
  restorePixels,
  type UndoEntry,
  type UndoState,
  withEntry,
} from '#ide/paint/undo'
import type { IdeStore } from '../store/store'
import { nothingSelected, type PaintState, paintStateOf, updatePaint } from './paint-state'

const ZOOM_INCREMENT = 0.5
/** In pixels, beside the canvas. */
const scrollBar = 10
const keysOf = Object.keys as (settings: Partial<PaintSettings>) => (keyof PaintSettings)[]

/** The elements of the page that a painting needs. */
interface Place {
  canvas: HTMLCanvasElement
  /** The canvas grows until this is full. */
  box: HTMLElement
  /** Where texts are typed. */
  textBox: HTMLTextAreaElement
}

/** The board on a canvas, with what is drawn on it, for as long as the editor is open. */
export class Painting implements Studio {
  readonly #store: IdeStore
  readonly #place: Place
  readonly #pointer: ReturnType<typeof listenToPointer>
  #tool?: PaintTool
  /** Too large for the store: parts of the page hold old states of that for long. */
  #undoState = noUndo
  /** The board was pressed since the costume was opened. */
  #isPressed = false
  /** What the project has of the drawing, from its opening or from a later look. */
  #written: { entry?: UndoEntry; typed: number; isLook?: true } = { typed: 0 }
  /** Pictures in the drawing may have gone with them: the undo steps only have what is painted on the board. */
  #hasLostGraphics = false
  /** Counts what is typed: a text joins the undo steps when it is finished. */
  #typed = 0
  /** Another object for every costume that is opened, so that a slower, older one is not shown. */
  #opening = {}
  /** Conversions, and pictures that are being added. */
  readonly #underWay = new Set<Promise<void>>()
  /** Until it has ended, nothing else begins. */
  #conversion?: Promise<void>
  /** The control in hand has changed the selection. */
  #hasChosen = false

  constructor(store: IdeStore, place: Place) {
    this.#store = store
    this.#place = place
    // Before the tool hears of the press.
    place.canvas.addEventListener('pointerdown', () => {
      this.#isPressed = true
      // Some browsers empty the canvases without a word.
      if (isEmptied()) this.#paintAgain()
    })
    this.#pointer = listenToPointer(place.canvas, () => this.#tool)
    place.canvas.addEventListener('contextlost', () => {
      this.#hasLostGraphics = true
    })
    place.canvas.addEventListener('contextrestored', () => {
      // Its scale has gone, too.
      const { pixelRatio } = paper.view
      place.canvas.getContext('2d')!.setTransform(pixelRatio, 0, 0, pixelRatio, 0, 0)
      this.#paintAgain()
    })
    place.textBox.addEventListener('input', () => {
      this.#typed++
    })
  }

  /** The browser has emptied the board. The last undo step knows what was painted. */
  #paintAgain(): void {
    this.#hasLostGraphics = true
    const { stack, pointer } = this.#undoState
    if (stack[pointer]) restorePixels(stack[pointer])
    watchPixels()
  }

  /** Something was begun on the costume that is open. */
  get isTouched(): boolean {
    return this.#isPressed || this.#underWay.size > 0 || this.#undoState.stack.length > 1
  }

  get #state(): PaintState {
    return paintStateOf(this.#store)
  }
  #update(fields: Partial<PaintState>): void {
    this.#store.dispatch(updatePaint(fields))
  }

  #setUndo(undoState: UndoState, fields: Partial<PaintState> = {}): void {
    this.#undoState = undoState
    const { stack, pointer } = undoState
    this.#update({ ...fields, undoState: { count: stack.length, pointer } })
  }

  get settings(): PaintSettings {
    return this.#state.settings
  }

  /** Makes an empty board of the stage's size, as large on the screen as the page allows. */
  fit(stage: { widthDefault: number; heightDefault: number }): void {
    const { canvas } = this.#place
    this.#layDown()
    paper.project?.remove()
    board.initView(stage.widthDefault, stage.heightDefault, ...this.#room())
    // The library enlarges the canvas by itself where the screen has more pixels to a unit.
    canvas.width = board.CANVAS_WIDTH
    canvas.height = board.CANVAS_HEIGHT
    paper.setup(canvas)
    paper.view.viewSize = new paper.Size(board.CANVAS_WIDTH, board.CANVAS_HEIGHT)
    paper.settings.handleSize = 0
    setupLayers()
    watchPixels()
    this.#hasLostGraphics = false
    this.#changeView(board.resetZoom)
  }

  /** The page has more room for the canvas, or less. Board and drawing stay. */
  followBox(): void {
    if (paper.project) this.#changeView(() => board.followBox(...this.#room()))
  }

  #room(): [width: number, height: number] {
    const { clientWidth, clientHeight } = this.#place.box
    return [clientWidth - scrollBar, clientHeight]
  }

  /** Shows another costume. It can be painted on as soon as it is there; fails when it is no picture. */
  async open(costume: StoredCostume): Promise<void> {
    const opening = this.#close()
    const format = isVector(costume) ? 'VECTOR' : 'BITMAP'
    this.#update({ format })
    const put = await readCostume(costume).catch(error => {
      if (this.#opening === opening) throw error
    })
    if (this.#opening !== opening) return
    put!()
    const entry = performSnapshot(format)
    this.#written = { entry, typed: this.#typed }
    this.#setUndo(withEntry(noUndo, entry))
    this.#hold(this.#state.mode)
  }

  /** Empties the board; from here on nothing is written back. */
  #close(): object {
    this.#opening = {}
    this.#isPressed = false
    this.#layDown()
    this.#written = { typed: this.#typed }
    clearBoard()
    selection.clearPasteOffset()
    this.#setUndo(noUndo, { selection: nothingSelected, changeColorToEyeDropper: null })
    return this.#opening
  }

  dispose(): void {
    this.#pointer.stop()
    if (!paper.project) return
    this.#close()
    paper.project.remove()
  }

  /** Whatever its gesture has done until now is part of the drawing. */
  #layDown(): void {
    this.#pointer.letGo()
    this.#tool?.end?.()
    this.#tool = undefined
  }

  /** Takes a tool in the hand. */
  hold(mode: ToolMode): void {
    if (!this.#conversion) this.#hold(mode)
  }

  #hold(wanted: ToolMode): void {
    this.#layDown()
    const mode = counterpart(wanted, this.#state.format)
    if (!selectingModes.includes(mode)) selection.select([])
    this.#update({ mode })
    this.#tool = tools[mode](this, this.#place.textBox)
    this.#place.canvas.style.cursor = this.#tool.cursor ?? 'default'
    this.setSelectedItems()
  }

  /** Ends typing. */
  finish(): void {
    this.#tool?.finish?.()
  }

  setSelectedItems(): void {
    const count = selection.selectedItems().length
    const selected = { count, isGroup: arrange.canUngroup(), colors: selectionColors() }
    this.#update({ selection: count ? selected : nothingSelected })
    getGuideLayer().removeChildren()
    this.#tool?.redraw?.()
  }

  onUpdateImage(): void {
    // A look may have come in the middle of this edit: what it saw is no undo step's drawing.
    if (this.#written.isLook) this.#written.entry = undefined
    const { stack, pointer } = this.#undoState
    const { format } = this.#state
    // The last step is what will be restored.
    if (format === 'VECTOR' || !isEmptied())
      this.#setUndo(withEntry(this.#undoState, performSnapshot(format, stack[pointer])))
    this.setSelectedItems()
  }

  /** Runs an edit of the selection and makes an undo step of it. */
  edit(change: () => unknown): void {
    if (this.#conversion) return
    this.finish()
    if (change() !== false) this.onUpdateImage()
  }

  deleteSelected(): void {
    this.edit(this.#state.mode === 'RESHAPE' ? deletePoints : selection.deleteSelection)
  }

  /** Settings for what is drawn next, and at once for what is selected. */
  choose(settings: Partial<PaintSettings>): void {
    this.#update({ settings: { ...this.settings, ...settings } })
    const shown: Partial<PaintSettings> = selectionColors()
    this.#hasChosen ||= keysOf(settings).some(name => name in shown && shown[name] !== settings[name])
    colorSelection(settings)
    this.setSelectedItems()
  }

  /** The control is let go: all that it did to the selection is one undo step. */
  endChoice(): void {
    if (this.#hasChosen) this.onUpdateImage()
    this.#hasChosen = false
  }

  /** The next press takes a colour from the picture; with null it no longer does. */
  pickColor(take: PaintState['changeColorToEyeDropper']): void {
    this.#update({ changeColorToEyeDropper: take })
  }

  paste(): void {
    const isBitmap = this.#state.format === 'BITMAP'
    this.edit(() => {
      if (isBitmap) putDown()
      selection.pasteCopies(isBitmap)
    })
  }

  /** One undo step back or forward. */
  step(by: -1 | 1): void {
    if (this.#conversion) return
    this.#layDown()
    const { stack, pointer } = this.#undoState
    const entry = stack[pointer + by]
    if (entry) {
      restore(entry)
      this.#setUndo({ stack, pointer: pointer + by }, { format: entry.paintEditorFormat })
    }
    const { format, mode } = this.#state
    // Only the selection tool could move what floats.
    if (format === 'BITMAP' && counterpart(mode, format) !== 'BIT_SELECT') putDown()
    this.#hold(mode)
  }

  #takeTime(work: Promise<void>): Promise<void> {
    this.#underWay.add(work)
    const end = () => this.#underWay.delete(work)
    work.then(end, end)
    return work
  }

  /** Turns the drawing into one of the other format. */
  convert(format: PaintFormat): Promise<void> {
    if (this.#conversion) return this.#conversion
    const opening = this.#opening
    const work = async () => {
      await this.#convert(format)
      if (this.#opening === opening) this.onUpdateImage()
    }
    this.#conversion = work().finally(() => {
      this.#conversion = undefined
    })
    return this.#takeTime(this.#conversion)
  }

  async #convert(format: PaintFormat): Promise<void> {
    const opening = this.#opening
    const { mode } = this.#state
    this.#layDown()
    selection.select([])
    try {
      const put = format === 'BITMAP' ? await convertToBitmap() : convertToVector
      if (this.#opening !== opening) return
      put()
      this.#update({ format })
    } finally {
      if (this.#opening === opening) this.#hold(mode)
    }
  }

  /**
   * Puts a picture of the library on top of the drawing as soon as it has come. A board that is closed by then needs
   * none.
   */
  add(material: Promise<StoredPicture>): Promise<void> {
    const opening = this.#opening
    const adding = this.#add(material).catch(error => {
      if (this.#opening === opening) throw error
    })
    return this.#takeTime(adding)
  }

  async #add(coming: Promise<StoredPicture>): Promise<void> {
    const opening = this.#opening
    const material = await coming
    if (this.#opening !== opening) return
    const put = await readMaterial(material)
    await this.#conversion?.catch(() => {})
    if (this.#opening !== opening) return
    if (isVector(material) && this.#state.format === 'BITMAP') await this.#convert('VECTOR')
    this.#hold('SELECT')
    put()
    this.onUpdateImage()
  }

  /** The drawing as it is seen, for a project that has another one. Nothing changes for whoever paints on. */
  unwritten(isStage: boolean): CostumeImage<string | ImageData> | undefined {
    const { stack, pointer } = this.#undoState
    const now = { entry: stack[pointer], typed: this.#typed }
    if (now.entry === this.#written.entry && now.typed === this.#written.typed) return undefined
    // What the project has is better than a drawing that the browser has emptied.
    if (isEmptied() || (this.#hasLostGraphics && hasEmptyPicture())) return undefined
    const { format } = this.#state
    const image = format === 'BITMAP' ? bitmapImage(isStage, boardAsSeen()) : vectorImage()
    this.#written = { ...now, isLook: true }
    return image
  }

  /** The same for the last time. Waits for a conversion, and fails with it. */
  async finished(isStage: boolean): Promise<CostumeImage<string | ImageData> | undefined> {
    await this.#conversion
    this.#layDown()
    return this.unwritten(isStage)
  }

  zoom(direction: -1 | 0 | 1): void {
    const point = selection.boundsOf(selection.selectedItems())?.center ?? paper.view.center
    this.#changeView(() =>
      direction ? board.zoomOnFixedPoint(direction * ZOOM_INCREMENT, point) : board.resetZoom(),
    )
  }

  zoomAt(pixel: { x: number; y: number }, deltaZoom: number): void {
    const point = paper.view.viewToProject(new paper.Point(pixel.x, pixel.y))
    this.#changeView(() => board.zoomOnFixedPoint(deltaZoom, point))
  }

  /** Moves the view over the board, by screen pixels. */
  scroll(dx: number, dy: number): void {
    this.pan(dx / paper.view.zoom, dy / paper.view.zoom)
  }

  /** Moves the view over the board, by board units. */
  pan(dx: number, dy: number): void {
    this.#changeView(() => board.pan(dx, dy))
  }

  #changeView(change: () => void): void {
    change()
    const { x, y, width, height } = paper.view.bounds
    this.#update({ viewBounds: { x, y, width, height } })
    this.#tool?.redraw?.()
  }
}
