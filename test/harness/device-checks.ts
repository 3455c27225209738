interface ClassPage extends Element {
  __vue_app__?: {
    config: { globalProperties: { $pinia: { state: { value: Record<string, unknown> } } } }
  }
}

/**
 * Runs in a page of portal or class: its devices count as checked, the recorded lessons as known, and the page of a
 * class as one that was only loaded anew.
 */
export function skipDeviceChecks(): void {
  // Empty documents have no storage.
  if (!location.host) return
  localStorage.setItem('firstCheckDevice', '1')
  localStorage.setItem('firstCheckDeviceInClass', '1')
  localStorage.setItem('wisdom_entry_guide', '1')
  const { getItem } = Storage.prototype
  Storage.prototype.getItem = function (key) {
    if (key !== 'classId') return getItem.call(this, key)
    const app = document.querySelector<ClassPage>('#app')?.__vue_app__
    const { study_schedule: lesson } = (app?.config.globalProperties.$pinia.state.value.scratch ?? {}) as {
      study_schedule?: { book_time: string; course_id: number }
    }
    return lesson ? `${Date.parse(lesson.book_time)}${lesson.course_id}` : null
  }
}
