/** The text of a file. What is no UTF-8 comes from an older Chinese system. */
export function decodeText(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

/**
 * The text that is run in place of a file's own. A terminal on Windows swallows a question without words that comes
 * before any output.
 */
export function programText(text: string, os: string): string {
  return os === 'win32' && /input\((''|"")?\)/.test(text) ? `print('')\n${text}` : text
}
