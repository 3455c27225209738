/*
 * Cleans the markup of a question, then swaps each run of three underscores in its text for a
 * numbered input.
 */
import { cleanMarkup } from '#common/clean-markup'

const gap = '___'

/** The markup of a question with a text box in place of each gap. */
export function withTextBoxes(markup: string): string {
  const text = document.createElement('div')
  text.innerHTML = cleanMarkup(markup)
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
  const nodes: Text[] = []
  // Gathered before any is replaced: from a node that has left the tree, the walker would find no
  // next one.
  while (walker.nextNode()) nodes.push(walker.currentNode as Text)
  let number = 0
  for (const node of nodes) {
    const parts = node.data.split(gap).flatMap((part, index) => {
      if (!index) return [part]
      const box = document.createElement('input')
      box.setAttribute('aria-label', `第${++number}空`)
      box.setAttribute('autocomplete', 'off')
      return [box, part]
    })
    node.replaceWith(...parts)
  }
  return text.innerHTML
}
