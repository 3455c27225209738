import { DrawableTarget } from '../drawable-target'
import { SUBTITLE_LAYER } from '../layer-groups'
import type { Runtime } from '../runtime'
import type { StageRenderer } from '../stage-renderer'

/** How far the subtitle stands above the stage's lower edge. */
const subtitleMargin = 20
/** The picture of a box reaches this far beyond its outline on every side, and further below, where bubbles have tails. */
const pictureMargin = 2
const tailRoom = 12

interface TextBox {
  text: string
  skinId: number
  drawableId: number
  /** Another one for each text that was shown, so that a block knows its own. */
  showing: object
}

interface Bubble extends TextBox {
  type: 'say' | 'think'
  /** The bubble stands at the sprite's right, and its tail points back to it. */
  pointsLeft: boolean
  stopFollowing(): void
}

/**
 * The say and think bubbles of the sprites and the stage's one subtitle. A box that is there already only changes its
 * text: a new picture takes a moment, and a text that changes in every step would never be seen.
 */
export class TextBoxes {
  readonly #bubbles = new Map<DrawableTarget, Bubble>()
  #subtitle: TextBox | undefined

  constructor(readonly runtime: Runtime) {}

  /** Shows the text beside the sprite; an empty one removes the bubble. Answers what `remove` takes. */
  say(target: DrawableTarget, type: 'say' | 'think', text: string): object | undefined {
    const { renderer } = this.runtime
    if (text === '' || target.isStage || !renderer) {
      this.removeBubble(target)
      return undefined
    }
    let bubble = this.#bubbles.get(target)
    if (!bubble) {
      const skinId = renderer.createTextSkin(type, text, true)
      const drawableId = renderer.createDrawable(SUBTITLE_LAYER)
      if (drawableId === undefined) return undefined
      renderer.updateDrawableProperties(drawableId, { skinId })
      const follow = () => this.#place(target)
      const stopFollowing = target.on(DrawableTarget.EVENT_TARGET_VISUAL_CHANGE, follow)
      bubble = { type, text, skinId, drawableId, showing: {}, pointsLeft: true, stopFollowing }
      this.#bubbles.set(target, bubble)
    } else if (bubble.text !== text || bubble.type !== type) {
      Object.assign(bubble, { type, text })
      renderer.updateTextSkin(bubble.skinId, type, text, bubble.pointsLeft)
    }
    bubble.showing = {}
    this.#place(target)
    this.runtime.requestRedraw()
    return bubble.showing
  }

  /** Removes what was shown, unless a newer text has taken its place. */
  remove(showing: object | undefined): void {
    if (!showing) return
    if (this.#subtitle?.showing === showing) this.removeSubtitle()
    for (const [target, bubble] of this.#bubbles) if (bubble.showing === showing) this.removeBubble(target)
  }

  removeBubble(target: DrawableTarget): void {
    const bubble = this.#bubbles.get(target)
    if (!bubble) return
    this.#bubbles.delete(target)
    bubble.stopFollowing()
    this.#dispose(bubble)
  }

  /** At the sprite's top right, or at its left where the stage ends, and always wholly on the stage. */
  #place(target: DrawableTarget): void {
    const { renderer, STAGE_WIDTH, STAGE_HEIGHT } = this.runtime
    const bubble = this.#bubbles.get(target)
    if (!bubble || !renderer) return
    const bounds = target.visible ? target.getBoundsForBubble() : null
    if (!bounds) {
      renderer.updateDrawableProperties(bubble.drawableId, { visible: false })
      return
    }
    const [right, top] = [STAGE_WIDTH / 2, STAGE_HEIGHT / 2]
    const [width, height] = renderer.getCurrentSkinSize(bubble.drawableId)
    const fitsRight = bounds.right + width <= right
    const fitsLeft = bounds.left - width >= -right
    // It changes sides only where it has to, or it would jump to and fro.
    const pointsLeft = bubble.pointsLeft ? fitsRight || !fitsLeft : !fitsLeft
    if (pointsLeft !== bubble.pointsLeft) {
      bubble.pointsLeft = pointsLeft
      renderer.updateTextSkin(bubble.skinId, bubble.type, bubble.text, pointsLeft)
    }
    const x = pointsLeft ? bounds.right : bounds.left - width
    const y = bounds.top + height
    renderer.updateDrawableProperties(bubble.drawableId, {
      visible: true,
      position: [clamp(x, -right, right - width), clamp(y, height - top, top)],
    })
    this.runtime.requestRedraw()
  }

  /** The stage has one subtitle, whoever wrote it. */
  showSubtitle(text: string): object | undefined {
    const { renderer, STAGE_WIDTH, STAGE_HEIGHT } = this.runtime
    if (text === '' || !renderer) {
      this.removeSubtitle()
      return undefined
    }
    let subtitle = this.#subtitle
    if (!subtitle) {
      const skinId = renderer.createSubtitleTextSkin(text, STAGE_WIDTH)
      const drawableId = renderer.createDrawable(SUBTITLE_LAYER)
      if (drawableId === undefined) return undefined
      subtitle = { text, skinId, drawableId, showing: {} }
      this.#subtitle = subtitle
    } else if (subtitle.text !== text) {
      subtitle.text = text
      renderer.updateSubtitleTextSkin(subtitle.skinId, text, STAGE_WIDTH)
    }
    const { skinId, drawableId } = subtitle
    const [width, height] = renderer.getSkinSize(skinId)
    renderer.updateDrawableProperties(drawableId, {
      skinId,
      position: [
        pictureMargin - width / 2,
        subtitleMargin - STAGE_HEIGHT / 2 + height - 2 * pictureMargin - tailRoom,
      ],
    })
    subtitle.showing = {}
    this.runtime.requestRedraw()
    return subtitle.showing
  }

  removeSubtitle(): void {
    if (!this.#subtitle) return
    this.#dispose(this.#subtitle)
    this.#subtitle = undefined
  }

  #dispose({ drawableId, skinId }: TextBox): void {
    const renderer: StageRenderer | undefined = this.runtime.renderer
    renderer?.destroyDrawable(drawableId, SUBTITLE_LAYER)
    renderer?.destroySkin(skinId)
    this.runtime.requestRedraw()
  }
}

/** Of a box that is higher than the stage, the beginning shows. */
function clamp(place: number, lowest: number, highest: number): number {
  return Math.min(highest, Math.max(lowest, place))
}
