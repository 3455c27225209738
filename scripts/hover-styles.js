/** Whether a pointer's hover counts in a selector, and not only in brackets. */
const hovers = selector => {
  let text = selector
  while (text !== (text = text.replace(/\([^()]*\)/g, '')));
  return text.includes(':hover')
}

/**
 * What a finger has tapped keeps the styles of a pointer's hover, and would look chosen: they count only where
 * something hovers. Where a tap is to show what a pointer shows, the selector says `:is(:hover)`.
 */
export const hoverStyles = {
  postcssPlugin: 'hover-styles',
  Once(root, { AtRule }) {
    const rules = []
    root.walkRules(/:hover/, rule => void rules.push(rule))
    for (const rule of rules) {
      const hovering = rule.selectors.filter(hovers)
      if (!hovering.length) continue
      const others = rule.selectors.filter(selector => !hovers(selector))
      const media = new AtRule({ name: 'media', params: '(hover: hover)' })
      media.append(rule.clone({ selectors: hovering }))
      rule.after(media)
      if (others.length) rule.selectors = others
      else rule.remove()
    }
  },
}
