/*
 * Tells the shared works code how robot projects are named, stored and listed.
 */
import type { WorkFormat } from '#ide/gui/works/work-format'
import robotWork from '../../common/robot-work.svg'

/**
 * Marks a saved record and narrows the list alike.
 */
const kind = { project_subordinate: 2 }

export const robotWorks: WorkFormat = {
  businessId: 2001,
  storedEnding: '.robot',
  fileEnding: '.robot',
  openedEndings: ['.robot'],
  givesIds: false,
  hasCover: false,
  addressField: 'projects_url',
  recordFields: kind,
  listQuery: kind,
  fixedCover: robotWork,
  hostRoute: '#/rovik',
}
