import { vi } from 'vitest'
import type { mount } from './mount'

/** Puts the tiles of a list into one row, each 100 wide, in the order that their style gives them. */
export function layTilesInARow(count: number): void {
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return this.style.order
      ? new DOMRect(Number(this.style.order) * 100, 0, 100, 100)
      : new DOMRect(0, 0, count * 100, 100)
  })
}

/** The tiles of costumes or sounds in such a row. */
export function tileRow({ box, fire }: Awaited<ReturnType<typeof mount>>) {
  const tiles = () => [...box.querySelectorAll<HTMLElement>('[aria-pressed]')]
  const tile = (name: string) => tiles().find(face => face.textContent!.endsWith(name))!
  return {
    tile,
    names: () => tiles().map(face => face.lastElementChild!.textContent),
    /** The place of the selected tile; -1 without one. */
    selected: () => tiles().findIndex(({ ariaPressed }) => ariaPressed === 'true'),
    async drag(name: string, to: number) {
      const from = tiles().indexOf(tile(name)) * 100 + 50
      await fire([tile(name), 'pointerdown', from], [window, 'pointermove', to * 100 + 50])
      await fire([window, 'pointerup', to * 100 + 50])
    },
  }
}
