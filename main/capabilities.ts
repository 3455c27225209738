import type { PageContext } from '#platform/shell/page-context'
import { arduino } from './capabilities/arduino'
import { courseware } from './capabilities/courseware'
import { hardware } from './capabilities/hardware'
import { installer } from './capabilities/installer'
import { network } from './capabilities/network'
import { outside } from './capabilities/outside'
import { pageFolders } from './capabilities/page-folders'
import { python } from './capabilities/python'
import { pythonProject } from './capabilities/python-project'
import { screenshot } from './capabilities/screenshot'

/**
 * What the main process lends to pages, one file each in `capabilities/`: a function that makes an object of
 * asynchronous functions for one loaded page. Functions among the arguments are called back in the page, bytes
 * travel as `Uint8Array`, and `page.signal` ends when the page is gone.
 */
export const capabilities = {
  // Lent to the class client, too: their functions, and what these take and give, stay as they are.
  hardware,
  network,
  outside,
  python,
  pythonProject,
  screenshot,

  // Lent to the portal and the robot's bridge alone, which come with the main process: these may be renamed.
  arduino,
  courseware,
  installer,
  pageFolders,
} satisfies Record<string, (page: PageContext) => object>

export type Capabilities = {
  readonly [Name in keyof typeof capabilities]: ReturnType<(typeof capabilities)[Name]>
}
