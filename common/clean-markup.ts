import DOMPurify from 'dompurify'

/** What may change how a text looks. Whatever could lay itself over the page is left out. */
const looks =
  /^(color|background-color|font|line-height|text-|letter-|word-|white-space|vertical-align|list-style|width|height|max-|border|padding)/

DOMPurify.addHook('afterSanitizeAttributes', element => {
  const { style } = element as HTMLElement
  for (const property of [...(style ?? [])]) if (!looks.test(property)) style.removeProperty(property)
  if (!element.matches('a, area')) return
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener noreferrer')
})

/**
 * Markup that the school has written, without whatever could act in the page or change something around it. Links open
 * outside.
 */
export const cleanMarkup = (markup: string): string =>
  DOMPurify.sanitize(markup, {
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
    FORBID_ATTR: ['class', 'id', 'name', 'popover'],
    ALLOW_DATA_ATTR: false,
  })
