import { ref } from 'vue'
import type { CourseKind } from '../course-kind'
import { openBlocks } from './blocks'
import { openPython } from './python'
import type { LaunchRequest } from './request'
import { openRobot } from './rovik'

const launches = { scratch: openBlocks, python: openPython, rovik: openRobot }

/** Milliseconds that a new window of the desktop client may take to come in place of this one. */
const longestOpening = 5000
let opening: Promise<boolean> | undefined
/** The workspace on its way: what was pressed for it says so at once, since a window takes a moment to come. */
export const comingWorkspace = ref<CourseKind>()

/**
 * Opens the class window with the workspace of that kind. False: the launch was refused, and the student told why. Who
 * presses this or something else meanwhile gets no second window.
 */
export function openWorkspace(kind: CourseKind, request: LaunchRequest): Promise<boolean> {
  if (opening) return opening
  const launch = launches[kind](request)
  comingWorkspace.value = kind
  const end = () => {
    opening = undefined
    comingWorkspace.value = undefined
  }
  const opensWindow = globalThis.tavomiDesktop !== undefined
  launch.then(opened => setTimeout(end, opened && opensWindow ? longestOpening : 0), end)
  opening = launch
  return launch
}
