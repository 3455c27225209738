import { emoticonPicture } from '../../shell/vocabulary/emoticons'

export type ChatPart = { text: string } | { label: string; picture: string }

/** An editable box makes an element of each line but the first. */
function linesOf(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html')
  // The last one of a line only keeps it open.
  for (const element of body.querySelectorAll('br, div, p'))
    if (element.localName !== 'br' || element.nextSibling) element.before('\n')
  return body.textContent!.replace(/^\n+/, '')
}

/** What a text message shows: its markup counts as text, and nothing that it names is loaded. */
export function chatParts(markup: string): ChatPart[] {
  return linesOf(markup)
    .split(/(\[[^[\]]*\])/)
    .filter(Boolean)
    .map(part => {
      const picture = emoticonPicture(part)
      return picture ? { label: part, picture } : { text: part }
    })
}
