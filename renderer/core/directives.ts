/*
 * Lays things over an element by Vue directives: a spinner, an error notice and a mask that takes
 * clicks. Spinner and notice register their boxes by keep when mounted, and show then turns them
 * on and off and lends the element a position meanwhile. The mask does without that register and
 * is found again in the DOM. Updates rely on what mounting has built.
 */
import type { Directive } from 'vue'
import look from '#common/ui/button.module.css'
import { $message } from './feedback/toast'
import './directives.css'

interface Shown {
  visible?: boolean
  /** Covers the whole element, darkened. */
  mask?: boolean
}

interface LoadingValue extends Shown {
  style?: string
  iconStyle?: string
}

interface LoadErrorValue extends Shown {
  text?: string
  textStyle?: string
  handle?(): void
}

interface ProhibitValue {
  title?: string
  disabled?: boolean
}

/**
 * Inline positions that are left alone. Any other, the empty one included, gives way to relative
 * while a box shows.
 */
const placed = ['absolute', 'relative', 'fixed']
/**
 * Boxes go by name because one element may carry both loading and loadError. The weak keys let an
 * entry go with its element.
 */
const boxes = new WeakMap<HTMLElement, Map<string, HTMLElement>>()

function keep(element: HTMLElement, name: string, box: HTMLElement): void {
  if (!boxes.has(element)) boxes.set(element, new Map())
  boxes.get(element)!.set(name, box)
  element.append(box)
}

/** Shows or hides a box of the element, which has to be placed for as long as a box shows. */
function show(element: HTMLElement, name: string, value: boolean | Shown | undefined): void {
  // Both lookups need keep to have run for this element and name.
  const own = boxes.get(element)!
  const box = own.get(name)!
  // A bare true shows the box without a mask; undefined hides it.
  const { visible, mask = false } = typeof value === 'object' ? value : { visible: value }
  box.classList.toggle('hasMask', mask)
  box.hidden = !visible
  // Looks at all boxes of the element: when the spinner goes while the error notice shows, the
  // position has to stay.
  const anyShown = [...own.values()].some(other => !other.hidden)
  if (anyShown && !placed.includes(element.style.position)) {
    // Saved once only. The next call finds relative in the list and skips this, so the original is
    // not overwritten.
    element.dataset.position = element.style.position
    element.style.position = 'relative'
  } else if (!anyShown && element.dataset.position !== undefined) {
    // The saved position may be an empty string, which is why the condition compares with
    // undefined.
    element.style.position = element.dataset.position
    delete element.dataset.position
  }
}

function make(tag: string, className: string, style = '', text = ''): HTMLElement {
  const element = document.createElement(tag)
  element.className = className
  element.style.cssText = style
  element.textContent = text
  return element
}

/**
 * A bare boolean reads as a record without fields, so the defaults of the caller's destructuring
 * apply.
 */
const record = <Value extends object>(value: boolean | Value | undefined): Partial<Value> =>
  typeof value === 'object' ? value : {}

/** A spinner over the element while its data load. */
const loading: Directive<HTMLElement, boolean | LoadingValue> = {
  mounted(element, { value }) {
    // Styles are read at mounting only; later values just show or hide the box.
    const { style, iconStyle } = record<LoadingValue>(value)
    const box = make('div', 'directive_loading directive_loading_box', style)
    box.append(make('i', 'directive_loading_icon rotateAnimation', iconStyle))
    keep(element, 'loading', box)
    show(element, 'loading', value)
  },
  updated: (element, { value }) => show(element, 'loading', value),
}

/** What the "刷新" button of an element calls now. */
const handlers = new WeakMap<HTMLElement, (() => void) | undefined>()

/** An error notice over the element, with a way to load again. */
const loadError: Directive<HTMLElement, boolean | LoadErrorValue> = {
  mounted(element, { value }) {
    const { text = '数据加载出错啦！请点击刷新试试~', textStyle, handle } = record<LoadErrorValue>(value)
    const box = make('div', 'directive_loadError')
    const button = make('button', `${look.button} ${look.small} ${look.orange}`, '', '刷新')
    // Looks the handler up at the click, since the button is made once while each render may bring
    // another function.
    button.onclick = () => handlers.get(element)?.()
    box.append(make('p', '', textStyle, text), button)
    handlers.set(element, handle)
    keep(element, 'loadError', box)
    show(element, 'loadError', value)
  },
  updated(element, { value }) {
    // A value without a handler clears the old one, and the button then does nothing.
    handlers.set(element, record<LoadErrorValue>(value).handle)
    show(element, 'loadError', value)
  },
}

/** Takes the presses of a disabled element and says why. */
const prohibit: Directive<HTMLElement, ProhibitValue> = {
  mounted(element, { value }) {
    const mask = make('div', 'v_prohibit_mask')
    if (value.title) mask.title = value.title
    mask.onclick = event => {
      // The mask is a child of the element, so without this the click would bubble to the
      // element's own listeners.
      event.stopPropagation()
      event.preventDefault()
      if (mask.title) $message.warning(mask.title)
    }
    element.append(mask)
    element.classList.toggle('v_prohibit', value.disabled)
  },
  updated(element, { value }) {
    // Restricted to direct children, so that the mask of a disabled element further down is not
    // taken for this one.
    const mask = element.querySelector<HTMLElement>(':scope > .v_prohibit_mask')!
    mask.title = value.title ?? ''
    element.classList.toggle('v_prohibit', value.disabled)
  },
}

/**
 * The wider type allows a lookup by any name, at the price of the types of the single values.
 */
export const directives = { loading, loadError, prohibit } as Record<string, Directive>
