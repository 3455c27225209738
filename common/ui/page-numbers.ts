/**
 * Turns a count of items into pages, and these into the row of a pager: numbers, gaps and steps
 * either way.
 */
export type PagerItem = number | 'previous' | 'next' | 'more'

export function pageCount(total: number, pageSize: number): number {
  return Math.ceil(total / pageSize) || 0
}

/** What a pager of `last` pages shows on page `now`, from left to right. */
export function pagerItems(last: number, now: number): PagerItem[] {
  const items: PagerItem[] = []
  if (last > 1 && now > 1) items.push('previous')
  if (now > 3 && last > 5) items.push(1)
  // On page 4 the near pages start at 2, right after 1, so there is no gap to mark yet.
  if (now > 4 && last > 6) items.push('more')
  for (let page = 1; page <= last; page += 1) {
    const near = now - 3 < page && page < now + 3
    // At the ends the row still shows five pages: page 1 of 10 gives 1 to 5, not 1 to 3.
    if (near || (page < 6 && now < 4) || (page > last - 5 && now > last - 2)) items.push(page)
  }
  if (now < last - 3 && last > 6) items.push('more')
  if (now < last - 2 && last > 5) items.push(last)
  if (last > 1 && now !== last) items.push('next')
  return items
}
