import type { SaveRecord } from '#common/school/work'

/** By which the service tells the editors' works apart. */
export type WorkKind = Pick<SaveRecord, 'project_subordinate'>

/** How the works of one editor are kept: all in which the block IDE's and the robot IDE's differ. */
export interface WorkFormat {
  /** The service's number for this kind of upload. */
  businessId: number
  /** Ending of the files in the storage. */
  storedEnding: string
  /** Ending of the files on the student's computer, and all that can be opened from there. */
  fileEnding: string
  openedEndings: string[]
  /** New works can be given an id before they are sent. */
  givesIds: boolean
  /** A picture of the stage goes along with the file. */
  hasCover: boolean
  /** Under this name the save record holds the file's address. */
  addressField: 'scratch_url' | 'projects_url'
  /** Further fields of the save record. */
  recordFields?: WorkKind
  /** Joins the query for the student's works. */
  listQuery?: WorkKind
  /** Shown for every work, in place of a cover of its own. */
  fixedCover?: string
  /** Route on which the class page holds this editor. */
  hostRoute: '' | '#/rovik'
}

export const blockWorks: WorkFormat = {
  businessId: 1004,
  storedEnding: '.sb3',
  fileEnding: '.TVMO',
  openedEndings: ['.sb2', '.sb3', '.TVMO'],
  givesIds: true,
  hasCover: true,
  addressField: 'scratch_url',
  hostRoute: '',
}
