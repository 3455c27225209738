import { urgentTurn } from '#common/next-turn'
import { retried } from '#common/retried'
import { errorText, log, logFailure } from '../log'
import { forgetOpenOne } from '../mirror/another-project'
import { copiedWorkId, projectIdIn, workIdIn } from '../start/address'
import { missHomework } from './leave-homework'
import type { IdeSession } from './session'
import { takeRecord } from './work-record'

const defaultProject = 0
const failed = '项目加载失败，请重试。'
const failedFirst = '项目加载失败，将重新加载默认项目。'

/**
 * Opens the project that the page's address names, or the default one, and later whatever project the address names
 * next. Hosts hear only how the first one went.
 */
export function followAddress(session: IdeSession): () => void {
  const { vm, layers, openWork, handleLoading } = session
  let opened = projectIdIn(location.href)

  async function open(id: string | 0, workId = '') {
    handleLoading(true, '正在载入作品')
    const { data } = await retried(() => vm.runtime.storage!.load('Project', id, 'json'))
    const putBack = openWork.change(workId, workId && String(id))
    try {
      await forgetOpenOne(vm.loadProject(data))
    } catch (error) {
      putBack()
      throw error
    }
  }

  function tell(text: string, error: unknown) {
    console.warn(`Failed to load project from server [id=${location.hash}]: ${errorText(error)}`)
    logFailure('load_project_error', ['load_project'], errorText(error))
    logFailure('load_project_error', ['load_project'], `${text} message: ${errorText(error)}`)
  }

  async function openFirst() {
    // The work's id in the address belongs to the project in the address, and to no other.
    const work = opened ? workIdIn(location) : ''
    let record = work || (opened ? copiedWorkId() : '')
    try {
      await open(opened, work)
    } catch (error) {
      tell(failedFirst, error)
      if (session.product.reportsResult) session.report({ code: 1, message: errorText(error) })
      layers.customAlert(failedFirst)
      if (session.homeworkId) missHomework(session)
      record = ''
      try {
        await open(defaultProject)
      } catch (error) {
        tell(failed, error)
        session.report({ code: 1, message: errorText(error) })
        // There is nothing to work with, so the layer stays.
        return handleLoading(true, failed)
      }
    }
    // The screens open in turns of their own, and so does the palette that belongs to the project.
    await urgentTurn()
    handleLoading(false)
    vm.setCompatibilityMode(true)
    log('load_ide', [], 'ide is ready', {}, true)
    session.report({ code: 0, message: 'ide is ready' })
    console.log('vm did mounted, vm ready')
    void readAssetIndexes(session)
    if (record) void takeRecord(session, record)
  }

  async function openNext() {
    const id = projectIdIn(location.href)
    if (id === opened) return
    opened = id
    try {
      await open(id)
    } catch (error) {
      tell(failed, error)
      layers.customAlert(failed)
    }
    handleLoading(false)
  }

  let running = openFirst()
  const next = () => {
    running = running.then(openNext)
  }
  addEventListener('hashchange', next)
  return () => removeEventListener('hashchange', next)
}

/** The files that the asset host holds anyway; exports can leave them out. */
async function readAssetIndexes({ vm, http, endpoints }: IdeSession): Promise<void> {
  const timestamp = Date.now()
  const read = async (
    event: string,
    kind: string,
    address: string | undefined,
    take: (names: string[]) => void,
  ) => {
    if (!address) return
    try {
      const names = await http.get<string[]>(address, { timestamp })
      take(names)
      log(event, ['get_cache'], `get ${kind} cache data.length=${names.length}`)
    } catch (error) {
      logFailure(event, ['get_cache'], `get ${kind} cache exception: ${errorText(error)}`)
    }
  }
  await Promise.all([
    read('get_audio_cache', 'audio', endpoints.audioUri, names => vm.setRemoteAudiosList(names)),
    read('get_image_cache', 'img', endpoints.imageUri, names => vm.setRemoteImagesList(names)),
  ])
}
