import type { PageContext } from '#platform/shell/page-context'
import { pythonProject } from './capabilities/python-project'
import { hardware } from './hardware'
import { installer } from './installer'
import { pageFolders } from './page-folders/page-folders'
import { python } from './python'

/**
 * What the main process lends to pages, one file each: a function that makes an object of asynchronous functions for
 * one loaded page. Functions among the arguments are called back in the page, bytes travel as `Uint8Array`, and
 * `page.signal` ends when the page is gone.
 */
export const capabilities = { hardware, installer, pageFolders, python, pythonProject } satisfies Record<
  string,
  (page: PageContext) => object
>

export type Capabilities = {
  readonly [Name in keyof typeof capabilities]: ReturnType<(typeof capabilities)[Name]>
}
