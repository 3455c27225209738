const texts = ['text', 'password', 'tel', 'number', 'search', 'email']

/** Whether what is typed there stays there. The element may be of another page. */
export const takesText = (element: HTMLElement): boolean =>
  element.localName === 'textarea' ||
  (element.localName === 'input' && texts.includes((element as HTMLInputElement).type)) ||
  element.isContentEditable

/**
 * Whether the key is for the input method, which makes Chinese words of letters: Enter ends one there, and Escape drops
 * it. Some methods send that Enter after the word, with a code of its own. Only for text fields: tablets send the code
 * with ordinary letters, too.
 */
export const composes = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229

/** On a Chinese keyboard a number may be written "０。５". */
export const plainNumber = (typed: string): string => typed.normalize('NFKC').replaceAll('。', '.')

/** Whether a text is half typed, such as a line of the chat. What comes by itself leaves the keyboard there. */
export function isTyping(): boolean {
  const focused = document.activeElement as HTMLInputElement | null
  if (!focused || !takesText(focused) || focused.closest('[inert]')) return false
  return (focused.value ?? focused.textContent) !== ''
}

/** Whether the student types into the page around this frame, such as a class's chat. */
export function typesOutside(): boolean {
  const focused = globalThis.frameElement?.ownerDocument.activeElement as HTMLElement | null | undefined
  return !!focused && takesText(focused)
}
