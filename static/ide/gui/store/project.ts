import { action } from './action'
import { mergingReducer } from './merging-reducer'

/**
 * What a lesson hands over with its sample; the publish dialog starts with these texts. Spelled so by hosts of the IDE.
 */
export interface Sample {
  classWork?: boolean
  operation_guide?: string
  description?: string
  /** Id of the question that it is the task of. */
  task?: number
}

export interface Project {
  /** The open work's id on the service; written by `openWork` alone. */
  projectId: string | null
  sample: Sample | null
}

export const setProjectId = action('scratch-gui/project/SET_ID', (projectId: string | null) => ({
  projectId,
}))
export const setSample = action('scratch-gui/project/SET_SAMPLE', (sample?: Sample | null) => ({
  sample: sample || null,
}))

export const project = mergingReducer<Project>({ projectId: null, sample: null }, [setProjectId, setSample])
