import type { PageContext } from '#platform/shell/page-context'

/** A picture of the page's own window, and of no other. */
export function screenshot({ picture }: PageContext) {
  return { take: picture }
}
