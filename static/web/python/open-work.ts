import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { Homework, SavedWork } from '#common/school/work'
import { rememberWindow } from './window-memory'

export const isHandedIn = (work: SavedWork | undefined) => work !== undefined && work.status !== 'DRAFT'

/** What the service knows of the open project: the stored work, the homework or the task that it belongs to. */
export const useOpenWork = defineStore('pythonOpenWork', () => {
  const homeworkId = ref('')
  const projectId = ref('')
  const courseId = ref('')
  const homework = ref<Homework>()
  const homeworkFailed = ref(false)
  /** Id that a new work has been given for its first save. */
  const newId = ref('')
  /** Successful submissions of the homework. */
  const homeWorkSubmit = ref(0)
  /** The stored work is more than a draft. */
  const handedIn = ref(false)
  /** The student has opened another project than the homework's own: only a press hands it in for the homework. */
  const isOther = ref(false)

  /** Also for the page that comes when this one is loaded anew. */
  function keepId(id: string): void {
    newId.value = ''
    projectId.value = id
    rememberWindow({ homeworkId: homeworkId.value, projectId: id })
  }

  function setOther(other: boolean): void {
    isOther.value = other
    rememberWindow({ isOther: other })
  }

  /** The next save makes a work of its own. */
  function forgetWork(): void {
    keepId('')
    setOther(false)
    homeWorkSubmit.value = 0
    handedIn.value = false
  }

  return {
    homeworkId,
    projectId,
    courseId,
    homework,
    homeworkFailed,
    newId,
    homeWorkSubmit,
    handedIn,
    isOther,
    keepId,
    setOther,
    forgetWork,
    leaveHomework(): void {
      homeworkId.value = ''
      forgetWork()
    },
  }
})
