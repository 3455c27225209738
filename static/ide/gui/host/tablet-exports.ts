import { blob2base64, dataURItoBlob } from '#common/data-address'
import { errorText, log } from '../log'
import { setCaptureInterval, stopCapture } from '../mirror/capture'
import { startCapture } from '../mirror/follow-gui-state'
import { synCaptureEvent } from '../mirror/replay'
import { idePage } from '../page'
import { getProjectData } from '../session/export-project'
import type { IdeSession } from '../session/session'
import { saveProjectOnProgress } from '../works/save-for-host'
import type { SaveOptions } from '../works/save-options'

type Answer = (...values: unknown[]) => void
type Export = (succeed: Answer, fail: Answer, argument: never) => void

const cacheKey = 'cachedProject'

/** Gives the tablet app its functions, if it has put its object on the page. */
export function installTabletExports(session: IdeSession): void {
  const { exports } = idePage.tavomi ?? {}
  const functions = tabletExports(session)
  if (exports)
    for (const name of session.product.tabletExports)
      exports[name] = functions[name as keyof typeof functions]
}

/** The tablet app calls them by these names and gets these answers, however they are spelled. */
function tabletExports(session: IdeSession) {
  const { vm, product, handleLoading, loadNewProject } = session
  /** The project that the app has put aside. The storage, which outlives a reload, has no room for a large one. */
  let cached: string | null = null

  async function openFile(
    text: string,
    address: string | null,
    succeed: Answer,
    fail: Answer,
    done = () => {},
  ) {
    handleLoading(true, text)
    let file = ''
    try {
      file = objectAddress(address)
      await loadNewProject(file)
      done()
      succeed('load project success')
    } catch {
      fail('load poject exception')
    } finally {
      URL.revokeObjectURL(file)
      handleLoading(false)
    }
  }

  return {
    async exportProject(succeed, fail, argument?: string[] | null) {
      try {
        succeed(await blob2base64(await getProjectData(session, parsedOptions(argument?.[0]))))
      } catch (error) {
        fail(-1, errorText(error))
      }
    },
    exportProjectCover(succeed, fail) {
      vm.getProjectCover().then(succeed, error => fail(-1, errorText(error)))
    },
    exportSaveProjectOnProgress(succeed, fail, argument: string) {
      const { relation_id, operation_guide, description, type } = (JSON.parse(argument) ?? {}) as SaveOptions
      saveProjectOnProgress(session, {
        relation_id,
        operation_guide,
        description,
        type,
        onUploadProgress: succeed,
      }).then(
        reply => succeed(5, reply),
        error => fail(`上传工程失败: ${errorText(error)}`),
      )
    },
    exportIdeVersion(succeed) {
      succeed(product.version)
    },
    async exportStartCapture(succeed, fail, argument?: { timeInterval?: number } | null) {
      try {
        succeed(await blob2base64(await getProjectData(session)))
      } catch {
        log('get_project_data', ['get_project_data'], 'getprojectData exception')
        return fail()
      }
      const { UIManager } = idePage.tavomi ?? {}
      if (UIManager?.eventCallback)
        startCapture(session, event => UIManager.eventCallback!(event), argument?.timeInterval)
    },
    exportStopCapture(succeed) {
      stopCapture()
      succeed()
    },
    exportSetCaptureInterval(succeed, _fail, { timeInterval }: { timeInterval: number }) {
      setCaptureInterval(timeInterval)
      succeed()
    },
    exportSynCaptureEvent(succeed, _fail, event: string) {
      synCaptureEvent(session, JSON.parse(event))
      succeed()
    },
    async exportCacheProject(succeed, fail) {
      handleLoading(true, '正在保存当前项目')
      try {
        const file = await getProjectData(session, { noNeedRes: true }).catch(() => null)
        if (!file) return fail('save poject exception')
        cached = await blob2base64(file)
        sessionStorage.setItem(cacheKey, cached)
        succeed('cachedProject sucess')
      } catch {
        fail('cachedProject exception')
      } finally {
        handleLoading(false)
      }
    },
    exportloadCachedProject(succeed, fail) {
      const forget = () => {
        cached = null
        sessionStorage.removeItem(cacheKey)
      }
      void openFile('正在恢复当前项目', cached ?? sessionStorage.getItem(cacheKey), succeed, fail, forget)
    },
    exportloadProjectData(succeed, fail, file: string) {
      void openFile('正在加载项目', file, succeed, fail)
    },
  } satisfies Record<string, Export>
}

function parsedOptions(text?: string): object | undefined {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch (error) {
    console.log('JSON.parse err, ', error)
    return undefined
  }
}

function objectAddress(file: string | null): string {
  if (!file?.startsWith('data:')) throw new Error('no project file')
  return URL.createObjectURL(dataURItoBlob(file))
}
