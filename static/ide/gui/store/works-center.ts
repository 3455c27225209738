import type { ThunkAction, UnknownAction } from '@reduxjs/toolkit'
import type { IdeApi, WorkEntry } from '../server/ide-api'
import type { WorkKind } from '../works/work-format'
import { action } from './action'

/** The pages of the student's own works that the works center has loaded. */
interface ProjectsLib {
  page: number
  total: number
  projects: WorkEntry[]
  fetching: boolean
  /** The last request had no answer. */
  failed?: boolean
}

interface WithProjects {
  scratchGui: { projectsLib: ProjectsLib }
}

export const setFetchStatus = action(
  'scratch-gui/library/SET_FETCH_PROJECT_STATUS',
  (fetching: boolean, failed?: boolean) => ({ fetching, failed }),
)
const setProjects = action(
  'scratch-gui/library/SET_FETCH_PROJECT',
  (projects: WorkEntry[], total: number, page: number, reset: boolean) => ({ projects, total, page, reset }),
)

/** The answer to an older one comes too late: the list may be another student's by now. */
let newestRequest = {}

/**
 * Fetches the next page, or with `reset` the first one in place of the whole list.
 * @param ofKind narrows the works down to those of one editor
 */
export function getProjects(
  token: string,
  reset = false,
  ofKind: WorkKind = {},
): ThunkAction<Promise<void>, WithProjects, { api: IdeApi }, UnknownAction> {
  return async (dispatch, getState, { api }) => {
    const { page, total, projects, fetching } = getState().scratchGui.projectsLib
    if (!reset && (fetching || projects.length === total)) return
    const request = {}
    newestRequest = request
    dispatch(setFetchStatus(true))
    const wanted = reset || !page ? 1 : page + 1
    try {
      const reply = await api.getUserProjects({ per: 12, page: wanted, token, ...ofKind })
      if (request !== newestRequest) return
      dispatch(
        reply.projects
          ? setProjects(reply.projects, reply.total, wanted, reset)
          : setProjects([], 0, 0, false),
      )
    } catch {
      if (request === newestRequest) dispatch(setFetchStatus(false, true))
    }
  }
}

const start: ProjectsLib = { page: 1, total: 0, projects: [], fetching: false, failed: false }

export function projectsLib(state = start, action: UnknownAction): ProjectsLib {
  if (setFetchStatus.match(action)) return { ...state, ...action.payload }
  if (setProjects.match(action)) {
    const { projects, total, page, reset } = action.payload
    const all = reset ? projects : [...state.projects, ...projects]
    return { page, total, projects: all, fetching: false, failed: false }
  }
  return state
}
