import { emoticonPicture } from '../../shell/vocabulary/emoticons'

export type ChatPart = { text: string } | { label: string; picture: string }

/** What a text message shows: its markup counts as text, and nothing that it names is loaded. */
export function chatParts(markup: string): ChatPart[] {
  const text = new DOMParser().parseFromString(markup, 'text/html').body.textContent ?? ''
  return text
    .split(/(\[[^[\]]*\])/)
    .filter(Boolean)
    .map(part => {
      const picture = emoticonPicture(part)
      return picture ? { label: part, picture } : { text: part }
    })
}
