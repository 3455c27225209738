const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
}

const forbidden = /[^\t\n\r\u{20}-\u{d7ff}\u{e000}-\u{fffd}\u{10000}-\u{10ffff}]/gu

/** Leaves out the characters that no XML document may hold: nobody could open one with them any more. */
export const withoutForbidden = (text: string): string => text.replace(forbidden, '')

export function escapeXml(text: unknown): string {
  return withoutForbidden(String(text)).replace(/[&<>"']/g, character => entities[character]!)
}
