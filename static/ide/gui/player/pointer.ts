/*
 * Translates pointer events on the canvas into mouse data for the program and into sprite drags. A
 * press records what was hit, moves turn it into a drag once it has gone far enough, and release
 * or cancellation ends both. The press and the drag are kept between events, and the returned
 * function removes the listeners.
 */
import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** A press becomes a drag once the pointer has gone so far, in page pixels. */
const dragThreshold = 3

interface Drag {
  targetId: string
  /** From the pointer to the sprite's place, in stage units. */
  offset: [number, number]
}

/** Hands the pointer to the program, and lets the student drag sprites while they are not locked. */
export function followPointer(canvas: HTMLCanvasElement, vm: VirtualMachine): () => void {
  let pressed: { x: number; y: number; targetId: string | null; place: [number, number] } | undefined
  let drag: Drag | undefined

  // Measured afresh for each event, since the canvas may have moved or changed its size on the
  // page.
  const sample = ({ clientX, clientY }: PointerEvent) => {
    const { left, top, width, height } = canvas.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top, canvasWidth: width, canvasHeight: height }
  }

  // The stage has its origin in the middle and y pointing up. On a canvas of 960 by 720 with a
  // stage of 480 by 360, the pixel (240, 180) becomes (-120, 90).
  const onStage = (event: PointerEvent): [number, number] => {
    const { x, y, canvasWidth, canvasHeight } = sample(event)
    const { STAGE_WIDTH, STAGE_HEIGHT } = vm.runtime
    return [(x / canvasWidth - 0.5) * STAGE_WIDTH, (0.5 - y / canvasHeight) * STAGE_HEIGHT]
  }

  const down = (event: PointerEvent) => {
    // With the capture, moves and the release still arrive when the pointer has left the canvas.
    canvas.setPointerCapture(event.pointerId)
    const { x, y } = sample(event)
    const picked = vm.renderer?.pick(x, y)
    const targetId = typeof picked === 'number' ? vm.getTargetIdForDrawableId(picked) : null
    pressed = { x, y, targetId, place: onStage(event) }
    vm.postIOData('mouse', { ...sample(event), isDown: true })
  }

  const move = (event: PointerEvent) => {
    vm.postIOData('mouse', sample(event))
    // Tried again on each move until a drag begins; from then on the same drag is kept.
    drag ??= beginDrag(event)
    if (!drag) return
    const [x, y] = onStage(event)
    const [dx, dy] = drag.offset
    vm.postSpriteInfo({ x: x + dx, y: y + dy, force: true, ignore: true })
  }

  // Needs a press on an unlocked sprite and more than the threshold: exactly 3 pixels is still a
  // click. The offset is taken from the place of the press, so the sprite keeps its distance to
  // the pointer. A sprite at (10, 20) pressed at (4, 15) has the offset (6, 5), and a pointer at
  // (30, 15) puts it at (36, 20).
  const beginDrag = (event: PointerEvent): Drag | undefined => {
    const target = pressed?.targetId ? vm.runtime.getTargetById(pressed.targetId) : undefined
    if (!pressed || !target || target.isLock) return undefined
    const { x, y } = sample(event)
    if (Math.hypot(x - pressed.x, y - pressed.y) <= dragThreshold) return undefined
    vm.startDrag(target.id)
    const [pressedX, pressedY] = pressed.place
    return { targetId: target.id, offset: [target.x - pressedX, target.y - pressedY] }
  }

  const up = (event: PointerEvent) => {
    // Sent before the drag is forgotten, so that the program can tell a drag from a click.
    vm.postIOData('mouse', { ...sample(event), isDown: false, wasDragged: drag !== undefined })
    if (drag) {
      vm.stopDrag(drag.targetId)
      // The page hears that there is something to undo.
      vm.emitTargetsUpdate()
    }
    pressed = undefined
    drag = undefined
  }

  // A cancelled pointer sends no release, so it must end the press in the same way.
  const listeners = { pointerdown: down, pointermove: move, pointerup: up, pointercancel: up }
  for (const [name, listener] of Object.entries(listeners)) {
    canvas.addEventListener(name, listener as EventListener)
  }
  return () => {
    for (const [name, listener] of Object.entries(listeners)) {
      canvas.removeEventListener(name, listener as EventListener)
    }
  }
}
