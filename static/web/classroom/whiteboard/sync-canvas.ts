import {
  type CanvasCommand,
  CanvasRoleEnum,
  CanvasStatusEnum,
  changeDrawing,
  type Drawing,
  type DrawnItem,
  emptyDrawing,
  type Figure,
  OperationEnum,
  type Point,
  readCommand,
  StatusEnum,
  undoIndex,
} from '#common/school/drawing-board'
import { drawItem, drawPen, textFont, textHeight } from './draw-items'
import { laserPicture, laserSize } from './laser'

const sends: readonly string[] = [CanvasStatusEnum.SNAPSHOT, CanvasStatusEnum.ALL]
const receives: readonly string[] = [CanvasStatusEnum.SYNC_SNAPSHOT, CanvasStatusEnum.ALL]
/** Tools that draw from the press on; the text tool begins when the pointer goes up. */
const strokes: readonly string[] = [
  OperationEnum.PEN,
  OperationEnum.RECT,
  OperationEnum.CIRCLE,
  OperationEnum.LASER,
  OperationEnum.ARROW,
  OperationEnum.UNDO,
]
/** Milliseconds until the picture of a slide that has not come is asked for again. */
const picturePause = 2000
/** How far above the pointer the box for a text opens. */
const textBoxRise = 30

/** The fields of a stroke from one point to another. */
function strokeTo(type: string, from: Point, to: Point): Partial<Figure> {
  const [w, h] = [to.x - from.x, to.y - from.y]
  if (type === OperationEnum.RECT) return { ...from, w, h }
  if (type === OperationEnum.CIRCLE)
    return { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y), w: Math.abs(w), h: Math.abs(h) }
  if (type === OperationEnum.ARROW) return { ox: from.x, oy: from.y, ...to }
  return to
}

/**
 * A drawing board over a slide. It tells its changes to the callback, and draws what other boards have told.
 * The lower canvas holds the finished drawing, the upper one the stroke that is being made.
 */
export class SyncCanvas {
  static readonly version = '1.0.22'

  /** Another board is drawing: no stroke can begin here. */
  isLock = false
  /** The chosen tool. */
  drawType: string | null = null
  isDown = false
  drawing: Drawing = { ...emptyDrawing }
  backgrounds: string[] = []
  currPage = -1
  callback: ((json: string) => void) | null = null
  status = CanvasStatusEnum.DEFAULT
  /** Where the own stroke began. */
  origPoint: Point = { x: 0, y: 0 }
  /** Points of the own pen stroke. */
  tempLine: Point[] = []
  readonly canvas: HTMLCanvasElement
  readonly drawCanvas = document.createElement('canvas')
  readonly ctx: CanvasRenderingContext2D
  readonly drawCtx: CanvasRenderingContext2D
  /** Points of the pen strokes that others are making, by their ids: two may have begun at the same moment. */
  readonly #receivedLines = new Map<string | undefined, Point[]>()
  /** Of the open slide. */
  #picture: HTMLImageElement | undefined
  /** Puts down what has been written, if a text is open. */
  #closeText = () => {}

  constructor(
    canvasId: string,
    readonly userId: string,
    public role: CanvasRoleEnum = CanvasRoleEnum.TEACHER,
  ) {
    this.canvas = document.getElementById(canvasId) as HTMLCanvasElement
    const { canvas, drawCanvas } = this
    const [width, height] = [canvas.clientWidth, canvas.clientHeight]
    Object.assign(canvas, { width, height })
    Object.assign(drawCanvas, { width, height })
    Object.assign(canvas.style, {
      border: 'none',
      backgroundPosition: 'center',
      backgroundRepeat: 'no-repeat',
      backgroundSize: 'contain',
    })
    Object.assign(drawCanvas.style, { position: 'absolute', top: '0', left: '0', touchAction: 'none' })
    canvas.after(drawCanvas)
    this.ctx = canvas.getContext('2d')!
    this.drawCtx = drawCanvas.getContext('2d')!
    this.#listen()
    console.log(`Sync-canvas version:${SyncCanvas.version}`)
  }

  get currBg(): string {
    return this.drawing.background
  }

  /** What is drawn on the open slide. */
  get items(): readonly DrawnItem[] {
    return this.drawing.list[this.currBg] ?? []
  }

  /** Shows a stored drawing, of which any part may be missing, in place of all that was there. */
  init(stored: Partial<Drawing>): void {
    this.drawing = { ...emptyDrawing, ...stored }
    this.#receivedLines.clear()
    this.#release()
    this.#clearLayer()
    this.#showBackground()
  }

  setSignalingCallback(callback: (json: string) => void): void {
    this.callback = callback
  }

  setCanvasStatus(status: CanvasStatusEnum): void {
    if (!sends.includes(status)) {
      // The other boards wait for the end of a stroke that they have seen begin.
      if (this.isDown) this.#end(this.tempLine.at(-1) ?? this.origPoint)
      this.#closeText()
    }
    this.status = status
  }

  setCanvasRole(role: CanvasRoleEnum): void {
    this.role = role
  }

  /** Chooses a tool, or puts the chosen one away; undoes and clears at once. */
  setGraphics(code: string): void {
    if (this.drawType === OperationEnum.LASER) {
      this.#clearLayer()
      this.#send(StatusEnum.COMPLETE, { type: OperationEnum.LASER })
    }
    if (code === OperationEnum.UNDO) {
      const index = undoIndex(this.items, this.role, this.userId)
      if (index >= 0) this.#change({ type: code, index, owner: this.items[index]!.userId })
    } else if (code === OperationEnum.CLEAR)
      this.#change({ type: code, isTeacher: this.role === CanvasRoleEnum.TEACHER })
    else this.drawType = code === this.drawType ? null : code
  }

  setColor(color: string, send = true): void {
    this.#change({ type: OperationEnum.COLOR, color }, send)
  }

  setSize(size: number, send = true): void {
    this.#change({ type: OperationEnum.SIZE, size }, send)
  }

  setBackgrounds(urls: string[]): void {
    if (!Array.isArray(urls)) throw new Error('The argument should be an array')
    this.backgrounds = urls
    this.nextBackground(urls[0])
  }

  nextBackground(url?: string, send = true): void {
    this.currPage = Math.min(this.currPage + 1, this.backgrounds.length - 1)
    this.#turnTo(OperationEnum.NEXT, url, send)
  }

  lastBackground(url?: string): void {
    this.currPage = Math.max(this.currPage - 1, 0)
    this.#turnTo(OperationEnum.LAST, url, true)
  }

  #turnTo(type: OperationEnum, url = this.backgrounds[this.currPage] ?? '', send: boolean): void {
    if (send) this.#closeText()
    this.#change({ type, url }, send)
    this.#showBackground()
    // Another board that has turned the page puts down there what comes now.
    this.#closeText()
  }

  /** Takes a command of another board. */
  drawSignaling(json: string): void {
    const command = json && receives.includes(this.status) ? readCommand(json) : null
    if (!command) return
    if (command.status === StatusEnum.BEGIN) {
      if (!strokes.includes(command.type)) return
      this.isLock = true
      this.#receivedLines.delete(command.userId)
      this.drawCanvas.style.cursor = 'no-drop'
    } else if (command.status === StatusEnum.KEEP) this.#drawProgress(command, this.#lineOf(command))
    else if (command.status === StatusEnum.COMPLETE) this.#complete(command)
  }

  #complete(command: CanvasCommand): void {
    const { type, url, size, color, x = 0, y = 0 } = command
    if (type === OperationEnum.NEXT || type === OperationEnum.LAST) this.nextBackground(url, false)
    else if (type === OperationEnum.SIZE && size) this.setSize(size, false)
    else if (type === OperationEnum.COLOR && color) this.setColor(color, false)
    else {
      const linePath = type === OperationEnum.PEN ? [...this.#lineOf(command), { x, y }] : undefined
      this.#receivedLines.delete(command.userId)
      this.drawing = changeDrawing(this.drawing, { ...command, linePath })
      this.#clearLayer()
      this.drawAgain()
    }
    this.#release()
  }

  #lineOf({ userId }: CanvasCommand): Point[] {
    const line = this.#receivedLines.get(userId) ?? []
    this.#receivedLines.set(userId, line)
    return line
  }

  /** Lets strokes begin here again. */
  #release(): void {
    this.isLock = false
    this.drawCanvas.style.cursor = 'auto'
  }

  /** Draws the open slide's items anew. */
  drawAgain(): void {
    this.ctx.clearRect(0, 0, this.canvas.width, this.canvas.height)
    for (const item of this.items) drawItem(this.ctx, item)
  }

  #showBackground(): void {
    this.canvas.style.backgroundImage = ''
    this.#picture = undefined
    this.drawAgain()
    if (this.currBg) this.#loadPicture(this.currBg)
  }

  /** As often as it takes: the slide would stay white until the teacher turns it. */
  #loadPicture(address: string): void {
    const picture = new Image()
    const isOpen = () => picture === this.#picture && this.canvas.isConnected
    picture.onload = () => {
      if (isOpen()) this.canvas.style.backgroundImage = `url(${JSON.stringify(address)})`
    }
    picture.onerror = () => setTimeout(() => isOpen() && this.#loadPicture(address), picturePause)
    picture.src = address
    this.#picture = picture
  }

  #clearLayer(): void {
    this.drawCtx.clearRect(0, 0, this.drawCanvas.width, this.drawCanvas.height)
  }

  /** Carries out a finished change of the own, and tells boards and stored drawing. */
  #change(command: Omit<CanvasCommand, 'status'>, send = true): void {
    const key = this.currBg
    const { linePath, ...forBoards } = command
    if (send) this.#send(StatusEnum.COMPLETE, forBoards)
    this.#send(StatusEnum.RECORD, { ...command, key })
    this.drawing = changeDrawing(this.drawing, {
      ...command,
      status: StatusEnum.COMPLETE,
      userId: this.userId,
    })
    this.drawAgain()
  }

  #send(status: StatusEnum, command: Omit<CanvasCommand, 'status'>): void {
    if (sends.includes(this.status))
      this.callback?.(JSON.stringify({ status, ...command, userId: this.userId }))
  }

  /** Shows how far a stroke has come. A pen's points arrive one by one, and `line` collects them. */
  #drawProgress(command: Omit<CanvasCommand, 'status'>, line: Point[]): void {
    const { type, x = 0, y = 0 } = command
    const { color, size } = this.drawing
    if (type === OperationEnum.PEN) {
      line.push({ x, y })
      this.drawCtx.strokeStyle = command.color ?? color
      this.drawCtx.lineWidth = command.size ?? size
      drawPen(this.drawCtx, line, line.length - 1)
      return
    }
    this.#clearLayer()
    if (type === OperationEnum.LASER)
      this.drawCtx.drawImage(laserPicture(), x - laserSize / 2, y - laserSize / 2)
    else drawItem(this.drawCtx, { color, size, userId: '', ...command })
  }

  #listen(): void {
    const { drawCanvas } = this
    const listen = (names: string[], act: (point: Point, isHeld: boolean) => void) => {
      for (const name of names)
        drawCanvas.addEventListener(name, event => {
          const { isPrimary, offsetX, offsetY, buttons } = event as PointerEvent
          if (isPrimary) act({ x: Math.round(offsetX), y: Math.round(offsetY) }, buttons !== 0)
        })
    }
    let last: Point = { x: 0, y: 0 }
    listen(['pointerdown'], point => this.#begin((last = point)))
    listen(['pointermove'], (point, isHeld) => {
      // The release went elsewhere, such as to a dialog of the system.
      if (this.isDown && !isHeld) this.#end(last)
      this.#move((last = point))
    })
    // The system may take the finger for itself, and does not say where it was.
    listen(['pointercancel'], () => this.isDown && this.#end(last))
    listen(['pointerup', 'pointerout'], point => this.isDown && this.#end(point))
    // The browser had lost its graphics.
    this.canvas.addEventListener('contextrestored', () => this.drawAgain())
    // A finger's press moves the focus only after it has gone up, and would close the text box that it has opened.
    drawCanvas.addEventListener('mousedown', event => event.preventDefault())
  }

  #stroke(fields: Partial<Figure>): Omit<CanvasCommand, 'status'> {
    const { color, size } = this.drawing
    return { type: this.drawType!, color, size, ...fields }
  }

  #begin(point: Point): void {
    this.#closeText()
    if (this.isLock || !this.drawType) return
    this.isDown = true
    this.origPoint = point
    this.tempLine = []
    this.#send(StatusEnum.BEGIN, this.#stroke(point))
  }

  #move(point: Point): void {
    const { drawType } = this
    const isLaser = drawType === OperationEnum.LASER && !this.isLock
    if (!drawType || drawType === OperationEnum.TEXT || !(this.isDown || isLaser)) return
    const stroke = this.#stroke(strokeTo(drawType, this.origPoint, point))
    this.#drawProgress(stroke, this.tempLine)
    this.#send(StatusEnum.KEEP, stroke)
  }

  /** The own stroke is finished; also one that began just before another board's. */
  #end(point: Point): void {
    this.isDown = false
    const { drawType } = this
    if (!drawType || drawType === OperationEnum.LASER) return
    if (drawType === OperationEnum.TEXT) {
      this.#openTextBox(point)
      return
    }
    const linePath = drawType === OperationEnum.PEN ? [...this.tempLine, point] : undefined
    this.#change({ ...this.#stroke(strokeTo(drawType, this.origPoint, point)), linePath })
    this.tempLine = []
    this.#clearLayer()
  }

  #openTextBox({ x, y }: Point): void {
    const { color, size } = this.drawing
    const box = document.createElement('div')
    const height = `${textHeight(size)}px`
    box.contentEditable = 'plaintext-only'
    Object.assign(box.style, {
      position: 'absolute',
      left: `${x}px`,
      top: `${y - textBoxRise}px`,
      minWidth: '50px',
      padding: '0 8px',
      borderRadius: '6px',
      boxShadow: '0 0 6px rgb(0 0 0 / 35%)',
      color,
      font: `${height}/${height} ${textFont}`,
      whiteSpace: 'pre',
      outline: 'none',
    })
    this.#closeText = () => {
      this.#closeText = () => {}
      const text = box.innerText.trimEnd()
      box.remove()
      if (text) this.#change({ type: OperationEnum.TEXT, size, color, x, y, canvasY: y, text })
    }
    box.addEventListener('blur', () => this.#closeText())
    this.drawCanvas.after(box)
    box.focus()
  }
}

declare global {
  interface Window {
    SyncCanvas?: typeof SyncCanvas
  }
}
window.SyncCanvas = SyncCanvas
