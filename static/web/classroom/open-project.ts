import { getRouteParam, getUrlParam } from '../shell/launch-params'
import { $Ajax } from '../shell/server-api'
import { useScratchStore } from '../shell/stores/scratch'

/**
 * Address of the project file that the page was opened for: a file, a saved work or a homework. What can't be had
 * gives way to the default project.
 */
export async function projectToOpen(): Promise<string> {
  // Kept for the window, since moving to another class route drops the launch's parameters.
  for (const name of ['source', 'project_url']) {
    const value = getUrlParam(name)
    if (value) sessionStorage.setItem(name, value)
  }
  const file = sessionStorage.getItem('project_url')
  if (file) return file
  const work = getRouteParam('project_id')
  const homework = getRouteParam('homeworkId')
  try {
    if (work) return (await $Ajax.GetProject({ id: work, params: {} })).project.scratch_url
    if (homework) return (await $Ajax.GetHomeworks({ id: homework, params: {} })).homework.scratch_url
  } catch {
    // The student can go on with the default project.
  }
  return useScratchStore().serverConfig.default_project_url
}
