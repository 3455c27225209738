import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { deployment } from '#common/deployment'
import { refusalOf } from '#common/http'
import type { PythonSample } from '#common/school/lesson'
import type { Homework, SavedWork } from '#common/school/work'
import type { LoadRequest } from '#main/python/load-request'
import { type FormGrant, postForm } from '#platform/storage/post-form'
import { classKeys } from '../class-window/class-keys'
import { latestRun } from '../class-window/latest-run'
import type { CourseWorkStatus } from '../shell/classroom-controller'
import { getPythonUrlParam, getUrlParam } from '../shell/launch-params'
import { $Ajax } from '../shell/server-api'
import { $msgBox } from '../shell/services/message-box'
import { $vmessage } from '../shell/services/toast'
import { $tracker } from '../shell/services/tracker'
import { useRootStore } from '../shell/stores/root'
import { useScratchStore } from '../shell/stores/scratch'
import { OssBusinessId } from '../shell/vocabulary/classroom'
import { TrackerEvent } from '../shell/vocabulary/tracker-event'
import { workTitle } from './entry-name'
import { projectOwner, saveLeftProjects } from './left-projects'
import { fromHomework, fromSample, fromWindow, newProject } from './load-requests'
import { usePythonProject } from './project-store'
import { recallWindow, rememberWindow } from './window-memory'
import { type WorkKind, type WorkState, ways, workRecord } from './work-record'

const bz_id = OssBusinessId.pythonProject
/** Milliseconds until what could not be saved is tried again. */
const savePause = 20_000

const isHandedIn = (work: SavedWork | undefined) => work !== undefined && work.status !== 'DRAFT'

/** What the service knows of the open project: the stored work, the homework or the task that it belongs to. */
export const usePythonWork = defineStore('pythonWork', () => {
  const project = usePythonProject()
  const scratch = useScratchStore()
  const root = useRootStore()

  const homeworkId = ref('')
  const projectId = ref('')
  const courseId = ref('')
  const homework = ref<Homework>()
  const homeworkFailed = ref(false)
  /** Percent of the upload that runs. */
  const controlProgress = ref<number>()
  /** Grows with each reward for a homework. */
  const rewards = ref(0)
  /** Successful submissions of the homework. */
  let homeWorkSubmit = 0
  /** The stored work is more than a draft. */
  let handedIn = false
  /** The student has opened another project than the homework's own: only a press hands it in for the homework. */
  const isOther = ref(false)

  const controller = computed(() => scratch.scratchController)
  const switchPatterne = computed(() => controller.value?.switchPatterne ?? '')

  /** A work can be saved without it. */
  async function requestId(): Promise<string> {
    const reply = await $Ajax.GetProjectId({ params: { type: 1 } }).catch(() => undefined)
    return String(reply?.data?.project_id ?? '')
  }

  let newId = ''
  /**
   * Names a new work before it is sent: when the answer to a save is lost, the next try changes this work instead of
   * making a second one.
   */
  async function idToSend(kind: WorkKind, known: string): Promise<string> {
    if (known || !ways[kind].updates) return known
    newId ||= await requestId()
    return newId
  }

  function log(message: string, record: object): void {
    const payload = { body: JSON.stringify(record) }
    $tracker.info({ event_id: TrackerEvent.PYTHON_WORKS, tags: ['python'], message, payload, code: 0 })
  }

  function send(
    kind: WorkKind,
    state: WorkState,
    grant: FormGrant,
    archive: Uint8Array,
    onProgress?: (fraction: number) => void,
  ) {
    const file = new Blob([archive as Uint8Array<ArrayBuffer>], { type: 'application/octet-stream' })
    return postForm<{ project?: { id?: number } }>(grant, file, {
      ending: '.csp',
      callback(address) {
        const { token, ...record } = workRecord(kind, state, address, root.token)
        log(ways[kind].log, record)
        return { ...record, token }
      },
      onProgress,
    })
  }

  function workState(kind: WorkKind): WorkState {
    const isOwn = kind === 'homework' || !isOther.value
    return {
      title: project.config.projectName,
      projectId: isOwn ? projectId.value : '',
      homeworkId: isOwn ? homeworkId.value : '',
      handedIn,
      courseId: courseId.value,
    }
  }

  /** Packs and uploads the project. Answers its address and the stored work; a failure has been told already. */
  async function upload(kind: WorkKind) {
    const way = ways[kind]
    let problem = way.refused
    controlProgress.value = 0
    // As it is now: the class may open the next project meanwhile.
    const state = workState(kind)
    const changes = project.changeCount()
    const packed = project.pack()
    packed.catch(() => {})
    try {
      const { data: grant } = await $Ajax.OssAuth({ bz_id })
      problem = way.failed
      state.projectId = await idToSend(kind, state.projectId)
      const stored = await send(kind, state, grant, await packed, fraction => {
        controlProgress.value = Math.round(fraction * 10_000) / 100
      })
      project.settle(changes)
      newId = ''
      return stored
    } catch (failure) {
      const reply = refusalOf(failure)?.data as { msg?: string } | undefined
      $vmessage.error((kind === 'homework' && reply?.msg) || problem)
      log('uploadHomeWorksFailed', { error: problem })
      throw failure
    } finally {
      controlProgress.value = undefined
    }
  }

  async function saveWorks(): Promise<void> {
    await upload('work')
    $vmessage.success(ways.work.done)
  }

  /** Neither is waited for: the student goes on while the teacher's client hears of it. */
  function tellTeacher(project_url: string, workType?: 'afterHomeWork'): void {
    const name = project.config.projectName
    const question = (controller.value as { nowQuestion?: { sample?: { name?: string } } } | null)
      ?.nowQuestion
    controller.value?.webim
      ?.sendCustomMessage({
        name,
        type: scratch.customType.homework,
        ...(workType && { workType }),
        project_url,
        cover_url: deployment().pythonCover,
        sampleName: question?.sample?.name ?? name,
      })
      .catch(() => {})
  }

  function sendStatus(status: CourseWorkStatus): void {
    controller.value?.socket?.courseWorkSocket?.sendCourseWork({ status }).catch(() => {})
  }

  /** Hands in the lesson's task. */
  async function submit(): Promise<void> {
    sendStatus('uploading')
    try {
      const { address } = await upload('course')
      tellTeacher(address)
      $vmessage.success(ways.course.done)
      sendStatus('success')
    } catch (failure) {
      sendStatus('fail')
      throw failure
    }
  }

  async function submitHomeWork(): Promise<void> {
    const id = homeworkId.value
    const isFirst = homeWorkSubmit === 0 && !projectId.value
    const { address, reply } = await upload('homework')
    if (isFirst) grantStars(id).catch(() => log('StarGrant', { error: '米优星发放失败' }))
    if (id === homeworkId.value) {
      homeWorkSubmit++
      handedIn = true
      setOther(false)
      if (isFirst) keepId(String(reply.project?.id ?? ''))
    }
    $vmessage.success(ways.homework.done)
    if (scratch.inClass && switchPatterne.value === 'afterClass') tellTeacher(address, 'afterHomeWork')
  }

  async function grantStars(homework: string): Promise<void> {
    // The workspace by itself has not asked who is signed in.
    if (!root.user.id) await root.GetUsersProfile()
    await $Ajax.StarGrant({
      add_user_id_list: [Number(root.user.id)],
      role_type: 12,
      relation_id: Number(homework),
      relation_type_id: 2,
    })
    rewards.value++
  }

  function takeHomeworkName(): void {
    const name = homeworkId.value && !isOther.value && homework.value?.name
    if (name) project.setProjectName(workTitle(name))
  }

  async function loadHomework(): Promise<void> {
    const id = homeworkId.value
    homeworkFailed.value = false
    try {
      const reply = await $Ajax.GetHomeworks({ id, params: {} })
      if (id === homeworkId.value) homework.value = reply.homework
    } catch {
      homeworkFailed.value = id === homeworkId.value
    }
  }

  /** From now on the student works on this homework. */
  async function setHomeWorkInfo(id: string): Promise<void> {
    homeworkId.value = id
    homework.value = undefined
    if (!id) return
    const task = loadHomework()
    if (scratch.inClass) {
      homeWorkSubmit = 0
      projectId.value = ''
      const lesson = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
      const works = lesson?.study_schedule.user_homeworks
      const known = works?.findLast(({ homework_id }) => String(homework_id) === id)
      if (homeworkId.value === id) {
        projectId.value = String(known?.id ?? '')
        handedIn = isHandedIn(known)
      }
    }
    await task
  }

  /** Also for the page that comes when this one is loaded anew. */
  function keepId(id: string): void {
    newId = ''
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
    homeWorkSubmit = 0
    handedIn = false
  }

  function leaveHomework(): void {
    homeworkId.value = ''
    forgetWork()
  }

  const student = () => String(root.user.id ?? '')

  /** What the student has made before, and not saved, goes to the works. */
  const saveLeft = latestRun(async () => {
    try {
      await saveLeftProjects(student(), requestId, async ({ archive, title, workId: projectId = '' }) => {
        const { data: grant } = await $Ajax.OssAuth({ bz_id })
        await send(
          'work',
          { title, projectId, homeworkId: '', handedIn: false, courseId: '' },
          grant,
          archive,
        )
        $vmessage.success(`没有保存的作品“${title || '新作品'}”，已经存到作品中心了`)
      })
    } catch {
      setTimeout(saveLeft, savePause)
    }
  })

  async function load(request: LoadRequest): Promise<boolean> {
    const loaded = await project.load(request)
    void saveLeft()
    return loaded
  }

  /** Somebody else has used this computer: that project waits for its student, and this one begins anew. */
  async function leaveOthersProject(): Promise<void> {
    if (!student()) return
    if ((projectOwner.read() ?? student()) === student() || (await load(newProject)))
      projectOwner.write(student())
  }

  async function open(request: LoadRequest): Promise<boolean> {
    const opened = await load(request)
    if (opened && homeworkId.value) setOther(true)
    else if (opened) forgetWork()
    return opened
  }

  async function mayReplace(): Promise<boolean> {
    const question = { title: '提示', msg: '确定替换当前项目文件吗？', type: 'background-blue' as const }
    return $msgBox.themeColor(question).then(
      () => {
        project.settle()
        return true
      },
      () => false,
    )
  }

  /** The student has chosen another project. */
  async function replace(request: LoadRequest): Promise<boolean> {
    if (!(await mayReplace()) || !(await open(request))) return false
    // A task that the teacher sends again opens again.
    classKeys.ownTask.forget()
    return true
  }

  return {
    homeworkId,
    homework,
    homeworkFailed,
    controlProgress,
    rewards,
    controller,
    switchPatterne,
    saveWorks,
    submit,
    submitHomeWork,
    loadHomework,

    /** What the window was opened for. */
    async start(): Promise<void> {
      void saveLeft()
      await leaveOthersProject()
      const memory = recallWindow()
      const homeworkParam = getUrlParam('homeworkId') ?? ''
      const isAgain = memory.homeworkId === homeworkParam
      const file = getPythonUrlParam('fileUrl')
      const address = getUrlParam('project_url') || file
      if (file) document.title = getPythonUrlParam('title') ?? '编程'
      // A window that is loaded anew goes on with what the student has made of it.
      if (address && memory.address !== address) {
        // Until its project is there, another one is open, which must not be handed in or stored in its place.
        if (!(await load(fromWindow(address, getPythonUrlParam('name'))))) return
        rememberWindow({ address })
      }
      homeworkId.value = homeworkParam
      keepId((isAgain ? memory.projectId : getUrlParam('project_id')) ?? '')
      setOther((isAgain && memory.isOther) ?? false)
      // Until the service says otherwise: a save must not take back what was handed in.
      handedIn = Boolean(projectId.value)
      await setHomeWorkInfo(homeworkParam)
      if (!isAgain) takeHomeworkName()
      const id = projectId.value
      const work = id && (await $Ajax.GetProject({ id, params: {} }).catch(() => undefined))
      if (!work || id !== projectId.value) return
      handedIn = isHandedIn(work.project)
      if (!project.config.projectName) project.setProjectName(workTitle(work.project.name))
    },

    newBuild: () => replace(newProject),
    replace,

    async openSample(sample: PythonSample): Promise<boolean> {
      const opened = await open(fromSample(sample))
      if (opened && String(sample.id) !== courseId.value) classKeys.ownTask.forget()
      return opened
    },
    /** Opens the homework that the class names. @param isOpen only its brief is missing */
    async resetHomeWorkInfo(isOpen = false): Promise<boolean> {
      const id = controller.value?.homeWorkId
      if (!id) return false
      const task = scratch.afterHomeWorksList.find(entry => String(entry.id) === String(id))
      // As at the start: the open project must not be handed in for it.
      if (task && !isOpen && !(await load(fromHomework(task)))) return false
      setOther((isOpen && recallWindow().isOther) ?? false)
      await setHomeWorkInfo(String(id))
      if (!isOpen) takeHomeworkName()
      return true
    },
    /** A task of the lesson has come: it takes the place of a homework. */
    beginTask(sample: PythonSample): void {
      leaveHomework()
      courseId.value = String(sample.id ?? '')
    },
    /** The teacher has passed the homework. */
    async finishHomework(inClass: boolean): Promise<void> {
      const id = controller.value?.homeWorkId
      controller.value?.setSwitchPatterne?.({ mode: inClass ? 'classRoom' : '', homeWorkId: '' })
      if (!inClass) return saveWorks()
      // The class goes on with its tasks, also when the page is loaded anew.
      classKeys.homework.forget()
      const isPassed = () => homeworkId.value === String(id)
      try {
        if (isPassed() && !isOther.value) await submitHomeWork()
      } finally {
        if (isPassed()) leaveHomework()
      }
    },
    /** The window closes: what was handed in once is handed in again. */
    keep: () =>
      (homeWorkSubmit > 0 || projectId.value) && homeworkId.value && !isOther.value
        ? submitHomeWork()
        : saveWorks(),
  }
})
