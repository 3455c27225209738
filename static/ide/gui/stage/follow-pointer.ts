import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { mayDrag, type Situation } from './may-drag'
import { isDragged, isInside, type Point, toStagePoint } from './pointer-geometry'
import { stageRenderer } from './stage-renderer'

/** A press that lasts so long takes the sprite up, without a move. */
const longPress = 400
/** From the drop to the end of the drag. Until then scripts cannot move the sprite. */
const settling = 60

interface Drag {
  targetId: string
  /** From the pointer to the sprite's place, in stage units. */
  offset: Point
  end?: ReturnType<typeof setTimeout>
}

interface PointerOptions {
  situation(): Situation
  /** Hears where the pointer is, in stage units. */
  onMove?(x: number, y: number): void
}

/**
 * Hands the pointer to the program and lets the student drag sprites and choose one for editing. Hands back the end
 * of it, which ends a drag too.
 */
export function followPointer(vm: VirtualMachine, { situation, onMove }: PointerOptions): () => void {
  const renderer = stageRenderer(vm)
  const { canvas } = renderer
  let pressed: Point | undefined
  /** The pointer that presses the stage, with any button. */
  let held: number | undefined
  /** Until the press has tried to take up what lies under it, which it does once. */
  let holding: ReturnType<typeof setTimeout> | undefined
  let drag: Drag | undefined

  const boxPoint = ({ clientX, clientY }: MouseEvent): Point => {
    const { left, top } = canvas.getBoundingClientRect()
    return [clientX - left, clientY - top]
  }
  const box = () => ({ width: canvas.clientWidth, height: canvas.clientHeight })
  const stagePoint = (point: Point): Point => {
    const [width, height] = renderer.getNativeSize()
    return toStagePoint(point, box(), { width, height })
  }
  const post = ([x, y]: Point, press: { isDown?: boolean; wasDragged?: boolean } = {}) => {
    const { width: canvasWidth, height: canvasHeight } = box()
    vm.postIOData('mouse', { x, y, canvasWidth, canvasHeight, ...press })
  }
  const targetAt = ([x, y]: Point) => {
    const drawable = renderer.pick(x, y)
    const id = typeof drawable === 'number' ? vm.getTargetIdForDrawableId(drawable) : null
    return id === null ? undefined : vm.runtime.getTargetById(id)
  }
  const place = ({ offset: [dx, dy] }: Drag, point: Point) => {
    const [x, y] = stagePoint(point)
    return { x: x + dx, y: y + dy }
  }

  const take = (point: Point) => {
    stopHolding()
    const target = targetAt(point)
    const now = situation()
    if (drag || !target || !mayDrag(target, now)) return
    const [x, y] = stagePoint(point)
    drag = { targetId: target.id, offset: [target.x - x, target.y - y] }
    vm.startDrag(target.id)
    if (now.isEditing) vm.postSpriteInfo({ visible: true })
  }

  const drop = (point: Point) => {
    if (!drag) return
    if (!situation().isEditing) return endDrag()
    const where = isInside(point, box()) ? { ...place(drag, point), force: true, ignore: false } : {}
    vm.postSpriteInfo({ visible: true, ...where })
    drag.end = setTimeout(endDrag, settling)
  }

  const endDrag = () => {
    if (!drag) return
    clearTimeout(drag.end)
    const { targetId } = drag
    drag = undefined
    vm.stopDrag(targetId)
    // The screens hear that there is something to undo.
    vm.emitTargetsUpdate()
  }

  /** A start or stop of the program: for it the button is let go, so that no click follows. */
  const breakOff = () => {
    if (!drag) return
    const { width: canvasWidth, height: canvasHeight } = box()
    vm.postIOData('mouse', { canvasWidth, canvasHeight, isDown: false, wasDragged: true })
    pressed = undefined
    endDrag()
  }

  const stopHolding = () => {
    clearTimeout(holding)
    holding = undefined
  }

  const down = (event: PointerEvent) => {
    if (!event.isPrimary) return
    // The last drag may still settle.
    endDrag()
    const point = boxPoint(event)
    held = event.pointerId
    canvas.setPointerCapture(held)
    if (event.button === 0) {
      pressed = point
      holding = setTimeout(take, longPress, point)
    }
    post(point, { isDown: true })
    // The keys belong to the program now, also when the page stands in a frame.
    window.focus()
    ;(document.activeElement as HTMLElement | null)?.blur()
  }

  const move = (event: PointerEvent) => {
    if (!event.isPrimary) return
    // The release went elsewhere, such as to a dialog of the system.
    if (event.pointerId === held && !event.buttons) up(event)
    const point = boxPoint(event)
    if (pressed && holding !== undefined && isDragged(pressed, point)) take(pressed)
    if (pressed && drag) vm.postSpriteInfo({ ...place(drag, point), force: true, ignore: true })
    post(point)
    onMove?.(...stagePoint(point))
  }

  const up = (event: PointerEvent) => {
    if (!event.isPrimary) return
    const point = boxPoint(event)
    const wasClicked = pressed !== undefined && !drag && event.type === 'pointerup' && isInside(point, box())
    stopHolding()
    pressed = undefined
    held = undefined
    const wasDragged = drag !== undefined && drag.end === undefined
    if (wasDragged) drop(point)
    post(point, { isDown: false, wasDragged })
    if (wasClicked && !situation().isToggleOn) choose(point)
  }

  const choose = (point: Point) => {
    const target = targetAt(point)
    // A clone goes with the next stop, and what is made for it meanwhile.
    if (target) vm.setEditingTarget(target.sprite.clones[0]!.id)
  }

  const wheel = ({ deltaX, deltaY }: WheelEvent) => vm.postIOData('mouseWheel', { deltaX, deltaY })

  const listening = new AbortController()
  const { signal } = listening
  canvas.addEventListener('pointerdown', down, { signal })
  canvas.addEventListener('wheel', wheel, { signal, passive: true })
  addEventListener('pointermove', move, { signal })
  addEventListener('pointerup', up, { signal })
  addEventListener('pointercancel', up, { signal })
  const stopListening = vm.on('PROJECT_STOP_ALL', breakOff)
  return () => {
    listening.abort()
    stopListening()
    stopHolding()
    endDrag()
  }
}
