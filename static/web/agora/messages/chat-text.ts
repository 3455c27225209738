import { EmotionPicDataIndex, Emotions } from '../../shell/vocabulary/emotions'

export type ChatPart = { text: string } | { label: string; picture: string }

/** What a text message shows: its markup counts as text, and nothing that it names is loaded. */
export function chatParts(markup: string): ChatPart[] {
  const text = new DOMParser().parseFromString(markup, 'text/html').body.textContent ?? ''
  return text
    .split(/(\[[^[\]]*\])/)
    .filter(Boolean)
    .map(part => {
      const code = Object.hasOwn(EmotionPicDataIndex, part) ? EmotionPicDataIndex[part] : undefined
      return code === undefined ? { text: part } : { label: part, picture: Emotions[code]![1] }
    })
}
