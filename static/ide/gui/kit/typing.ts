/** Whether what is typed there stays there. */
export const takesText = (element: HTMLElement): boolean =>
  element.matches('textarea, input:not([type=range])') || element.isContentEditable

/** Whether the student types into the page around the IDE's frame, such as a class's chat. */
export function typesOutside(): boolean {
  const focused = frameElement?.ownerDocument.activeElement as HTMLElement | null | undefined
  return !!focused && takesText(focused)
}
