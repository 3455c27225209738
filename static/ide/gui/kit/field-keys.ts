import { takesText } from '#common/ui/typing'

const fieldKeys = ['KeyA', 'KeyZ', 'KeyY']

/**
 * Ctrl+A, Ctrl+Z and Ctrl+Y belong to fields: beside them the browser would mark the names of the whole page, and take
 * back what was typed last, wherever that was.
 */
export const leaveFieldsAlone = (event: KeyboardEvent): void => {
  const isFieldKey = (event.ctrlKey || event.metaKey) && fieldKeys.includes(event.code)
  if (isFieldKey && !takesText(event.target as HTMLElement)) event.preventDefault()
}
