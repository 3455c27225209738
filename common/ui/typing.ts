const texts = ['text', 'password', 'tel', 'number', 'search', 'email']

/** Whether what is typed there stays there. The element may be of another page. */
export const takesText = (element: HTMLElement): boolean =>
  element.localName === 'textarea' ||
  (element.localName === 'input' && texts.includes((element as HTMLInputElement).type)) ||
  element.isContentEditable

/** Whether the student types into the page around this frame, such as a class's chat. */
export function typesOutside(): boolean {
  const focused = globalThis.frameElement?.ownerDocument.activeElement as HTMLElement | null | undefined
  return !!focused && takesText(focused)
}
