import { isIpad, isQApp } from '../kit/device'
import { errorText, record } from '../log'
import { hostPage, idePage } from '../page'
import type { IdeSession } from '../session/session'
import { ideSettings } from '../start/settings'
import { setSample } from '../store/project'
import { publishProject, saveForPublish, saveProject, type WorkTexts } from './save-records'
import type { ShowResult } from './save-work'

/** Ends a flow: the first text is for the student, the second for the log. */
class Failure extends Error {
  constructor(
    readonly told: string,
    logged: string,
  ) {
    super(logged)
  }
}

type Flow = 'publish_project' | 'share_project'

/**
 * Saves the open work with these texts and publishes it. Answers the address of the QR picture by which it can be
 * shared; on the web site the student goes to the work's page instead.
 * @param published hears that the texts have arrived
 */
export function publishWork(
  session: IdeSession,
  texts: WorkTexts,
  showResult: ShowResult,
  published: () => void,
): Promise<string | undefined> {
  return runFlow(session, 'publish_project', showResult, async () => {
    // The next save sends it, too.
    session.vm.runtime.setProjectName(texts.name)
    const id = await saved(session, saveForPublish(session, texts), '发布保存失败: ')
    keepTexts(session, texts)
    const { program } = await orFail(publishProject(session, id, texts), '发布失败', '发布失败: ')
    published()
    if (isQApp || isIpad || hostPage.classInfo?.inClass) {
      note('publish_project', 'publish project success! getQRCode next')
      session.handleLoading(true, '正在生成二维码')
      return qrPicture(session, id, 'publish_project', '生成二维码失败')
    }
    session.handleLoading(false)
    note('publish_project', '发布成功')
    showResult('发布成功', true)
    if (program?.id) hostPage.location.assign(`${session.endpoints.projectDetail}${program.id}`)
  })
}

/** Saves the open work, publishes it with the texts that it has, and answers the address of its QR picture. */
export function shareWork(session: IdeSession, showResult: ShowResult): Promise<string | undefined> {
  return runFlow(session, 'share_project', showResult, async () => {
    const id = await saved(session, saveProject(session), '保存失败')
    session.handleLoading(true, '正在生成分享二维码')
    await orFail(publishProject(session, id), '保存失败', '保存失败')
    note('share_project', 'publish project success! getQRCode next')
    return qrPicture(session, id, 'share_project', '二维码生成失败')
  })
}

async function runFlow<Value>(
  { layers, handleLoading }: IdeSession,
  flow: Flow,
  showResult: ShowResult,
  run: () => Promise<Value>,
): Promise<Value | undefined> {
  // A second press comes before the loading layer is drawn.
  if (layers.get().loading) return undefined
  handleLoading(true, '作品保存中')
  try {
    return await run()
  } catch (error) {
    if (!(error instanceof Failure)) throw error
    const entry = record('upload_project', ['upload_project', 'exception'], error.message)
    idePage.tracker?.warn({ ...entry, sub_event_id: flow })
    showResult(error.told, false)
  } finally {
    handleLoading(false)
  }
}

function note(flow: Flow, message: string): void {
  const entry = record('upload_project', ['upload_project'], message)
  idePage.tracker?.logger({ ...entry, sub_event_id: flow })
}

async function orFail<Value>(step: Promise<Value>, told: string, logged: string): Promise<Value> {
  try {
    return await step
  } catch (error) {
    throw new Failure(told, `${logged}${errorText(error)}`)
  }
}

async function saved(
  { openWork }: IdeSession,
  save: ReturnType<typeof saveProject>,
  logged: string,
): Promise<string | number> {
  const work = openWork.current()
  const { project } = await orFail(save, '保存失败', logged)
  openWork.adopt(work, project)
  return project.id
}

/** The next time they stand in the dialog, instead of being replaced by its defaults. */
export function keepTexts(
  { store }: IdeSession,
  { description, operation_guide }: Omit<WorkTexts, 'name'>,
): void {
  const { sample } = store.getState().scratchGui.project
  store.dispatch(setSample({ ...sample, description, operation_guide }))
}

async function qrPicture({ api }: IdeSession, id: string | number, flow: Flow, unanswered: string) {
  const request = api.getCommunityUserQrCode({
    app_id: ideSettings.miniProgramId,
    project_id: Number(id),
    is_hyaline: true,
    page: 'pages/myWorkDetail/index',
    ...(flow === 'share_project' && { is_add_integrals: 1 }),
  })
  const { code, message, data } = await orFail(request, unanswered, unanswered)
  if (code !== 0 || !data?.url) throw new Failure('二维码生成失败', `getQRCode err! code: ${code}${message}`)
  note(flow, `getQRCode success! img: ${data.url}`)
  return data.url
}
