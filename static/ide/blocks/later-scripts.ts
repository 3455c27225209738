import * as Blockly from 'blockly/core'
import { whenIdle } from '#common/when-idle'

/** So many blocks also a slow processor draws in a moment. */
const portionSize = 20

const countBlocks = (script: Element) => script.querySelectorAll('block').length + 1

/** Of the workspace, in its own units. */
export type Area = Pick<Blockly.utils.Rect, 'left' | 'top' | 'right' | 'bottom'>

/** Where a script will be, with room to spare: its true size shows only when it is drawn. */
function areaOf(script: Element): Blockly.utils.Rect {
  const [x, y] = ['x', 'y'].map(name => Number(script.getAttribute(name)))
  return new Blockly.utils.Rect(y!, y! + 100 * (countBlocks(script) + 1), x!, x! + 1000)
}

export function isOutside(script: Element, view: Area): boolean {
  const { left, top, right, bottom } = areaOf(script)
  return left > view.right || right < view.left || top > view.bottom || bottom < view.top
}

/**
 * The scripts of a workspace that are out of sight, and drawn a moment after the others. Nobody finds them missing:
 * whoever asks the workspace for blocks, or touches it, has them drawn first.
 */
class LaterScripts {
  /** With what stands for them when the workspace asks how far it reaches. */
  private readonly coming = new Map<Element, Blockly.IBoundedElement>()
  private draw: (scripts: Element[]) => void = () => {}
  private isDrawing = false

  constructor(private readonly workspace: Blockly.WorkspaceSvg) {
    const { getAllBlocks, getTopBlocks, getBlocksByType, getBlockById, clear } = workspace
    workspace.getAllBlocks = ordered => {
      this.drawWhere()
      return getAllBlocks.call(workspace, ordered)
    }
    workspace.getTopBlocks = ordered => {
      this.drawWhere()
      return getTopBlocks.call(workspace, ordered)
    }
    workspace.getBlocksByType = (type, ordered) => {
      this.drawWhere(script => holds(script, 'type', type))
      return getBlocksByType.call(workspace, type, ordered) as Blockly.BlockSvg[]
    }
    workspace.getBlockById = id => {
      const known = getBlockById.call(workspace, id)
      if (known || !this.coming.size || this.isDrawing) return known
      this.drawWhere(script => holds(script, 'id', id))
      return getBlockById.call(workspace, id)
    }
    workspace.clear = () => {
      this.forget()
      clear.call(workspace)
    }
    for (const touch of ['pointerdown', 'wheel', 'keydown'])
      workspace.getInjectionDiv().addEventListener(touch, () => this.drawWhere(), {
        capture: true,
        passive: true,
      })
  }

  get areComing() {
    return this.coming.size > 0
  }

  forget() {
    this.coming.clear()
  }

  /** `draw` is called with one portion after the other. */
  add(scripts: readonly Element[], draw: (scripts: Element[]) => void) {
    this.draw = draw
    for (const script of scripts) {
      const area = areaOf(script)
      const place = { getBoundingRectangle: () => area, moveBy() {} }
      this.coming.set(script, place)
      this.workspace.addTopBoundedElement(place)
    }
    this.goOn()
  }

  private goOn() {
    const { draw } = this
    if (this.coming.size)
      whenIdle(() => {
        // Another document has scripts of its own.
        if (draw !== this.draw) return
        let blocks = 0
        this.drawWhere(script => blocks < portionSize && (blocks += countBlocks(script)) > 0)
        this.goOn()
      })
  }

  private drawWhere(isWanted: (script: Element) => boolean = () => true) {
    if (this.isDrawing || !this.coming.size) return
    const scripts = [...this.coming.keys()].filter(isWanted)
    if (!scripts.length) return
    for (const script of scripts) {
      this.workspace.removeTopBoundedElement(this.coming.get(script)!)
      this.coming.delete(script)
    }
    this.isDrawing = true
    try {
      this.draw(scripts)
    } finally {
      this.isDrawing = false
    }
  }
}

function holds(script: Element, attribute: string, value: string) {
  return (
    script.getAttribute(attribute) === value ||
    script.querySelector(`[${attribute}="${CSS.escape(value)}"]`) !== null
  )
}

const known = new WeakMap<Blockly.WorkspaceSvg, LaterScripts>()

export function laterScripts(workspace: Blockly.WorkspaceSvg): LaterScripts {
  const scripts = known.get(workspace) ?? new LaterScripts(workspace)
  known.set(workspace, scripts)
  return scripts
}
