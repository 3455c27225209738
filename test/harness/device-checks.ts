import type { StudySchedule } from '#common/school/lesson'
import type { useRootStore } from '#web/shell/stores/root'

type States<Store extends { $id: string; $state: unknown }> = {
  [Each in Store as Each['$id']]: Each['$state']
}

/** The stores of a class page, by their names: the compiler finds what reads one that has been renamed. */
type ClassStores = States<ReturnType<typeof useRootStore>>

export interface ClassPage extends Element {
  __vue_app__?: { config: { globalProperties: { $pinia: { state: { value: Partial<ClassStores> } } } } }
}

/**
 * Runs in a page of portal or class: its devices count as checked, the recorded lessons as known, the page of a class
 * as one that was only loaded anew, and the device test that opens all the same is answered.
 */
export function skipDeviceChecks(): void {
  // Empty documents have no storage.
  if (!location.host) return
  localStorage.setItem('firstCheckDevice', '1')
  localStorage.setItem('firstCheckDeviceInClass', '1')
  localStorage.setItem('wisdom_entry_guide', '1')
  /** As the service has told the page last. */
  let lesson: StudySchedule | undefined
  const { parse } = JSON
  JSON.parse = (...text) => {
    const reply = parse(...text)
    if (reply?.study_schedule?.id) lesson = reply.study_schedule
    return reply
  }
  const { getItem } = Storage.prototype
  Storage.prototype.getItem = function (key) {
    if (key !== 'classId') return getItem.call(this, key)
    return lesson ? `${Date.parse(lesson.book_time)}${lesson.course_id}` : null
  }
  // The IDE's frame has none of its own.
  if (parent !== window) return
  // The second live classroom tests them at each entry. That runs out of sight, unless a test does it by hand.
  const answers = ['提交', '下一步', '开始检测', '是']
  let next: ReturnType<typeof setTimeout> | undefined
  const answer = () => {
    next = undefined
    const dialog = document.querySelector('#scratch [aria-label="设备检测"]')
    if (!dialog) return
    answerSoon()
    if (sessionStorage.getItem('testsDevices')) return
    dialog.parentElement!.style.display = 'none'
    const open = [...dialog.querySelectorAll('button:enabled')].filter(button => !button.closest('[inert]'))
    const wanted = answers
      .map(text => open.find(button => button.textContent!.trim() === text))
      .find(button => button !== undefined)
    ;(wanted as HTMLElement | undefined)?.click()
  }
  const answerSoon = () => void (next ??= setTimeout(answer, 200))
  // What always runs, or follows a clock that counts down, would count as the page's own work when that is measured.
  const follow = (changes: MutationRecord[]) => {
    if (changes.some(({ addedNodes }) => [...addedNodes].some(node => node instanceof Element))) answerSoon()
  }
  new MutationObserver(follow).observe(document, { childList: true, subtree: true })
}
