import { cleanMarkup } from '#common/clean-markup'

interface RichTextItem {
  type: string
  value: string
}

/** Markup of a course text, safe to put into the page. Pictures lie below `baseUrl`. */
export function parseRichText(items: RichTextItem[] | undefined, baseUrl: string): string | undefined {
  const markup = items?.map(({ type, value }) => {
    if (type === 'text') return value
    if (type !== 'img') return ''
    const picture = document.createElement('img')
    picture.setAttribute('src', baseUrl + value)
    return picture.outerHTML
  })
  return markup && cleanMarkup(markup.join(''))
}
