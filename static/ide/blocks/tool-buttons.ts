/*
 * Puts round buttons over the workspace and turns clicks on blocks into deleting or copying while
 * a tool is pressed. At most one tool is on, held in `tool`; changes to it go through `select`,
 * which tells the workspace and redraws. A capturing listener on the document sees presses before
 * the library does, and `decide` then waits to learn whether a press is a click or a pull.
 */
import * as Blockly from 'blockly/core'
import { duplicateScript } from './clipboard'
import { solidBlock } from './solid-block'

type Tool = 'delete' | 'clone'

/** The delete or clone button has been pressed or let go. */
export class ToolEvent extends Blockly.Events.UiBase {
  /**
   * Being a UI event, it stays out of the undo stack.
   */
  override type = 'action_tool'

  constructor(
    workspace: Blockly.WorkspaceSvg,
    readonly tool: Tool,
    readonly isOn: boolean,
  ) {
    super(workspace.id)
  }
}

const pictures = {
  delete: 'M5 7h14M10 7V4.5h4V7m3 0-.8 12.500H7.800L7 7m3.500 4v5m3-5v5',
  clone: 'M9 9h10v10H9zM15 9V5H5v10h4',
  enter: 'M4.500 9V4.500H9M15 4.500h4.500V9m0 6v4.500H15M9 19.500H4.500V15',
  exit: 'M9 4.500V9H4.500M19.500 9H15V4.500m0 15V15h4.500M4.500 15H9v4.500',
}

/**
 * The first text shows at rest, the second while the tool is pressed.
 */
const texts = {
  delete: ['删除积木', '点击要删除的积木'],
  clone: ['复制积木', '点击要复制的积木'],
}

interface FullScreen {
  enter(): void
  exit(): void
}

/**
 * The buttons at the upper right: delete, clone, full screen. The first two stay pressed: each click on a block then
 * deletes or copies it. A press on anything else ends that and does its own work.
 */
export class ActionControls {
  private readonly bar = document.createElement('div')
  private readonly buttons: Record<Tool | 'full', HTMLButtonElement>
  private tool?: Tool
  /**
   * Set only by `updateFullScreen`: a click merely asks for the change, and the picture follows
   * once the page reports it.
   */
  private isFull = false

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    fullScreen: FullScreen,
  ) {
    this.bar.className = 'blockActions'
    // The arrows read `tool` at the click, so a second click on a pressed button lets it go.
    this.buttons = {
      delete: this.addButton(() => this.selectDel_(this.tool !== 'delete')),
      clone: this.addButton(() => this.selectClone_(this.tool !== 'clone')),
      full: this.addButton(() => (this.isFull ? fullScreen.exit() : fullScreen.enter())),
    }
    for (const tool of ['delete', 'clone'] as const) this.buttons[tool].dataset.toggles = ''
    this.show()
    workspace.getInjectionDiv().append(this.bar)
    document.addEventListener('pointerdown', this.press, true)
  }

  private addButton(press: () => void) {
    const button = document.createElement('button')
    button.type = 'button'
    button.addEventListener('click', press)
    this.bar.append(button)
    return button
  }

  /** Also called by a mirrored page, as the next one. */
  selectDel_(isOn: boolean) {
    this.select('delete', isOn)
  }

  selectClone_(isOn: boolean) {
    this.select('clone', isOn)
  }

  private select(tool: Tool, isOn: boolean) {
    const before = this.tool
    // Letting go a tool that isn't pressed leaves the other alone: with `delete` on,
    // `select('clone', false)` changes nothing. With `select('clone', true)`, `delete` is told off
    // first, then `clone` on.
    const after = isOn ? tool : before === tool ? undefined : before
    if (before === after) return
    this.tool = after
    if (before) Blockly.Events.fire(new ToolEvent(this.workspace, before, false))
    if (after) Blockly.Events.fire(new ToolEvent(this.workspace, after, true))
    this.show()
  }

  updateFullScreen(isFull: boolean) {
    this.isFull = isFull
    this.show()
  }

  private show() {
    for (const tool of ['delete', 'clone'] as const) {
      const isOn = tool === this.tool
      this.draw(this.buttons[tool], pictures[tool], texts[tool][isOn ? 1 : 0]!)
      this.buttons[tool].setAttribute('aria-pressed', String(isOn))
    }
    this.draw(
      this.buttons.full,
      this.isFull ? pictures.exit : pictures.enter,
      this.isFull ? '退出全屏' : '全屏',
    )
    this.workspace.getInjectionDiv().classList.toggle('blockToolActive', this.tool !== undefined)
  }

  private draw(button: HTMLButtonElement, picture: string, text: string) {
    button.title = text
    button.setAttribute('aria-label', text)
    button.innerHTML = `<svg viewBox="0 0 24 24"><path d="${picture}"/></svg>`
  }

  /** Blocks that are gone, with their whole project for instance, are not to be followed by others. */
  letGo() {
    if (this.tool) this.select(this.tool, false)
  }

  /**
   * An arrow in a field keeps `this` and is one and the same function for adding and removing the
   * listener.
   */
  private readonly press = (event: PointerEvent) => {
    const target = event.target as Element
    // Presses on the bar are left to the buttons. Otherwise a press on the active one would let
    // the tool go here, and the click after it would turn it on again.
    if (!this.tool || this.bar.contains(target)) return
    const pressed = target.closest<SVGElement>('.blocklyDraggable')
    // Blocks in the palette are draggable too but lie outside this canvas, so pressing one ends
    // the tool.
    const isScript = this.workspace.getCanvas().contains(pressed)
    const block = isScript ? solidBlock(this.workspace.getBlockById(pressed?.dataset.id ?? '')) : null
    if (!block) return this.letGo()
    // Keeps the library from starting a gesture of its own with this press.
    event.stopPropagation()
    event.preventDefault()
    this.decide(event, () => {
      // Runs at the release, by when the block may have gone. `tool` is read anew as well, so one
      // let go since the press does nothing.
      if (block.isDeadOrDying() || !block.isDeletable()) return
      if (this.tool === 'delete') block.checkAndDelete()
      if (this.tool === 'clone') duplicateScript(block)
    })
  }

  /** A press is for the tool. Who pulls wants to have the block elsewhere, such as the copy that was just made. */
  private decide(press: PointerEvent, act: () => void) {
    // One abort removes all three listeners, so a press ends in just one way.
    const decided = new AbortController()
    const options = { capture: true, signal: decided.signal }
    const move = ({ clientX, clientY }: PointerEvent) => {
      // With a radius of 5, a move by 3 and 4 pixels is a distance of 5 and still a click; 3 and 5
      // make about 5.8, a pull.
      if (Math.hypot(clientX - press.clientX, clientY - press.clientY) <= Blockly.config.dragRadius) return
      decided.abort()
      // Must come before the press is sent again: with a tool still on, `press` would catch it
      // once more and the library would never start the drag.
      this.letGo()
      press.target!.dispatchEvent(new PointerEvent(press.type, press))
    }
    const release = () => {
      decided.abort()
      act()
    }
    addEventListener('pointermove', move, options)
    addEventListener('pointerup', release, options)
    // A cancelled press does nothing to the block, and the tool stays on.
    addEventListener('pointercancel', () => decided.abort(), options)
  }

  dispose() {
    // The listener sits on the document, so removing the bar alone would leave it running. The
    // capture flag must match the one it was added with.
    document.removeEventListener('pointerdown', this.press, true)
    this.bar.remove()
  }
}

// `--ide-covered` moves the zoom buttons and this bar left together; at 200px the bar stands 226px
// from the right edge, and 26px when it is unset.
Blockly.Css.register(`
.blocklyZoom {
  translate: calc(0px - var(--ide-covered, 0px));
}
.blockActions {
  position: absolute;
  top: 14px;
  right: calc(26px + var(--ide-covered, 0px));
  z-index: 30;
  display: flex;
  gap: 10px;
}
.blockActions button {
  width: 38px;
  height: 38px;
  padding: 7px;
  border: 0;
  border-radius: 50%;
  background: rgba(255, 255, 255, .16);
  color: #fff;
  cursor: pointer;
}
.blockActions button:hover {
  background: rgba(255, 255, 255, .3);
}
.blockActions button[aria-pressed=true] {
  background: #ffd34e;
  color: #3a3f5c;
}
.blockActions path {
  fill: none;
  stroke: currentColor;
  stroke-width: 2px;
  stroke-linecap: round;
  stroke-linejoin: round;
}
.blockToolActive .blocklyMainBackground ~ g .blocklyDraggable {
  cursor: pointer;
}
`)
