import { refusalOf } from '#common/http'
import type { SaveOptions } from '#ide/gui/works/save-options'
import { fileNameIn, isFromElsewhere } from '#platform/storage/known-files'
import { $Ajax } from '../shell/server-api'
import { thisWindow } from './open-windows'
import type { StoredProject } from './stored-project'

type LeftWork = Pick<SaveOptions, 'type' | 'relation_id'> & { id?: string }

/**
 * As which work a project is saved that was left behind: as the draft of its homework, if this window was open for that,
 * else as a work of its own. After a crash the homework may have been handed in, which a new draft would hide.
 */
export async function leftWork({
  place,
  workId,
  workFile,
  givenId,
  files = [],
  newId,
}: StoredProject): Promise<LeftWork> {
  const { homework, window } = place
  const wasHomework = homework !== undefined && window === (await thisWindow())
  const sent = givenId || (wasHomework && workId)
  const stored = sent ? await storedWork(sent) : undefined
  const isHandedIn = stored !== undefined && stored.status !== 'DRAFT'
  const isHomework = wasHomework && !isHandedIn
  // The save whose answer was lost may have arrived, and another computer may have gone on with it.
  const isOwn =
    !isHandedIn && !isFromElsewhere(stored?.scratch_url, files) && isHomework === (homework !== undefined)
  // A second draft could not be deleted. It takes that if the first was saved since, by this window, too.
  const isSameDraft = isHomework && fileNameIn(stored?.scratch_url || '') === fileNameIn(workFile)
  return {
    id: (isOwn && givenId) || (isSameDraft && workId) || newId,
    ...(isHomework && { type: 'HOMEWORK', relation_id: homework }),
  }
}

/** Nothing when the service has no such work. Any other failure lets the project wait. */
async function storedWork(id: string) {
  const reply = await $Ajax.GetProject({ id, params: {} }).catch(failure => {
    if (refusalOf(failure)?.status !== 404) throw failure
  })
  return reply?.project
}
