import { hasRelay } from '#common/relay'
import { closeWindow } from '../shell/desktop-window'
import { loginLayer } from '../shell/entry/sign-in-again'
import { agrees, answerTo } from '../shell/services/message-box'
import { $vmessage } from '../shell/services/toast'
import { leaveUnasked } from './ide-frame'
import { givesUp } from './lost-work-question'
import { saveBeforeLeaving } from './save-before-leaving'
import { arrives, type SentWork, saveRest } from './sent-work'

/** How the open work is saved with the service, kept on this computer, or let go. */
export interface OpenWork extends SentWork {
  /** The editor covers itself while it saves with the service, and says so. */
  readonly coversSaving?: boolean
  saveProjectOnProgress(): Promise<unknown>
  saveLocalProject(): Promise<void>
  clearLocalProject(): Promise<void>
  /** What is open may be the teacher's. */
  showOriginal?(): Promise<void>
}

/** The class that the window is in, if any. */
export interface OpenClass {
  inClass: boolean
  /** Tells the teacher that the student goes. */
  quitClass(): Promise<void>
}

const shownFor = 1000
let asking = false

/** The student wants to close the window: asks first, and keeps the open work. */
export async function closeAfterQuestion(work: OpenWork, place?: OpenClass): Promise<void> {
  if (loginLayer.open) {
    // Nobody can be asked or save now.
    if (await staysHere(work)) leave()
    return
  }
  if (asking) return
  asking = true
  try {
    if (place?.inClass) await leaveClass(work, place)
    else await leaveWork(work)
  } finally {
    asking = false
  }
}

/** The student has answered already: a browser would ask once more. */
function leave(last?: Promise<unknown>): Promise<void> {
  leaveUnasked()
  return closeWindow(last)
}

/**
 * What the service has not got stays on this computer, and is saved the next time. Without room there the student decides
 * whether it may go.
 */
export async function staysHere(work: OpenWork): Promise<boolean> {
  try {
    await work.saveLocalProject()
    return true
  } catch {
    if (!loginLayer.open) return givesUp()
    $vmessage.error('电脑上没有地方存作品了。先登录，再把它存到作品中心吧。')
    return false
  }
}

/** The next page in this class opens the work again. What a full computer cannot keep goes to the service. */
async function keepForClass(work: OpenWork): Promise<void> {
  try {
    await work.saveLocalProject()
  } catch {
    await work.saveProjectOnProgress()
    // It is older, and would open again.
    return work.clearLocalProject().catch(() => {})
  }
  // The next class may open from the application's own pages, which cannot see what those of the web site keep.
  if (globalThis.tavomiDesktop && !hasRelay()) await saveOwn(work).catch(() => {})
}

/** The copy on this computer counts as saved, too. */
async function saveOwn(work: OpenWork): Promise<void> {
  await work.showOriginal?.()
  if (!work.openProject?.unsaved) return
  await work.saveProjectOnProgress()
  await work.saveLocalProject()
}

async function leaveClass(work: OpenWork, place: OpenClass): Promise<void> {
  const question = {
    title: '退出课堂',
    msg: '确认退出当前课堂吗？',
    danger: true,
    closeVisible: true,
    isUnshift: true,
  }
  const { sending } = work
  if (!(await agrees(question))) return
  const keep = async () => {
    await arrives(sending, work)
    await keepForClass(work)
  }
  const saved = await saveBeforeLeaving(keep, { isLast: true })
  if (saved === undefined) return
  if (saved) {
    $vmessage.success('保存成功')
    await new Promise(done => setTimeout(done, shownFor))
  }
  await place.quitClass()
  leave()
}

async function leaveWork(work: OpenWork): Promise<void> {
  // Who has sent it a moment ago wants that, whatever the answer.
  const { sending } = work
  const answer = await answerTo({
    title: '退出创作平台',
    msg: '要在关闭之前存储对当前作品的更改吗？',
    confirmButtonText: '保存',
    cancelButtonText: '不保存',
    closeVisible: true,
    isUnshift: true,
  })
  if (answer === 'close') return
  const save = () => saveRest(sending, work, () => work.saveProjectOnProgress())
  const settled =
    answer === 'cancel'
      ? await arrives(sending, work)
      : await saveBeforeLeaving(save, { isShown: work.coversSaving })
  if (settled === undefined || !(settled || (await staysHere(work)))) return
  await leave(settled ? work.clearLocalProject().catch(() => {}) : undefined)
}
