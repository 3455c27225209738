/*
 * Gives back a function that downloads a project file into the VM under the loading layer. When
 * the VM reports the download finished, the open work changes to the new id; success then stores
 * the sample, while failure puts the former work back and rethrows. One flag, shared by all calls
 * of the returned function, turns away a load that overlaps another.
 */
import { loggedAddress } from '#common/http'
import { retried } from '#common/retried'
import { errorText, log, logFailure } from '../log'
import { forgetOpenOne, tellAddress } from '../mirror/another-project'
import { type Sample, setSample } from '../store/project'
import type { IdeSession } from './session'

const tags = ['load_project']

/** Opening a project file by its address. One at a time: a second call meanwhile is refused. */
export function createProjectLoad({
  vm,
  store,
  openWork,
  handleLoading,
}: Pick<IdeSession, 'vm' | 'store' | 'openWork' | 'handleLoading'>): IdeSession['loadNewProject'] {
  let loading = false

  async function load(url: string, sample: Sample | null | undefined, id: string, file: string) {
    const started = Date.now()
    // A repeated attempt can report its download again. Undoing the last change before making the
    // next keeps this pointing at the work from before the load, not at a failed attempt's.
    let putBack: (() => void) | undefined
    const stopListening = vm.on('RES_DOWN_LOAD_FINISHED', () => {
      // Before the VM reads the project: its cloud variables belong to the new work.
      putBack?.()
      putBack = openWork.change(id, file)
      handleLoading(true, '正在载入作品')
      const cost = Date.now() - started
      log('load_new_project', tags, `resDownloadFinished; cost time: ${cost}`, { cost })
    })
    handleLoading(true, '开始下载作品')
    try {
      await retried(() => vm.downloadProjectId(url))
      store.dispatch(setSample(sample))
      const cost = Date.now() - started
      log('load_new_project', tags, `load success; cost time: ${cost}`, { cost })
    } catch (error) {
      console.warn('loadNewProject 3 times error: ', error)
      putBack?.()
      logFailure('load_new_project', tags, `loadNewProject 3 times err: ${errorText(error)}`)
      throw error
    } finally {
      // A listener left behind would answer the next load's download by changing to this load's
      // id.
      stopListening()
      handleLoading(false)
    }
  }

  // With an id, `file` defaults to the address: "8" and "x.sb3" give "x.sb3". Without an id there
  // is no file either.
  return async (url, sample, id = '', file = id && url) => {
    // Stands before the busy check, so a mirroring host hears even of a load that is refused.
    tellAddress(url)
    log('load_new_project', tags, `start download project: ${loggedAddress(url)}; curTime: ${Date.now()}`)
    if (loading) {
      const refusal = 'pre project is loading, stop this project load'
      console.warn(refusal)
      logFailure('load_new_project', tags, `load err: ${refusal}`)
      throw `${refusal}:`
    }
    loading = true
    try {
      // Awaited, so that the flag stays up until the load has settled.
      await forgetOpenOne(load(url, sample, id, file))
    } finally {
      loading = false
    }
  }
}
