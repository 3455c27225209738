import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { deployment } from '#common/deployment'
import { refusalOf } from '#common/http'
import type { PythonSample } from '#common/school/lesson'
import type { Homework } from '#common/school/work'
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
  async function idToSend(kind: WorkKind): Promise<string> {
    if (projectId.value || !ways[kind].updates) return projectId.value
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

  /** Packs and uploads the project. Answers its address and the stored work; a failure has been told already. */
  async function upload(kind: WorkKind) {
    const way = ways[kind]
    let problem = way.refused
    controlProgress.value = 0
    try {
      const { data: grant } = await $Ajax.OssAuth({ bz_id })
      problem = way.failed
      const state = {
        title: project.config.projectName,
        projectId: await idToSend(kind),
        homeworkId: homeworkId.value,
        courseId: courseId.value,
      }
      const archive = await project.pack()
      const changes = project.changeCount()
      const stored = await send(kind, state, grant, archive, fraction => {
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
    const isFirst = homeWorkSubmit === 0 && !projectId.value
    const { address, reply } = await upload('homework')
    homeWorkSubmit++
    if (isFirst) {
      keepId(String(reply.project?.id ?? ''))
      grantStars().catch(() => log('StarGrant', { error: '米优星发放失败' }))
    }
    $vmessage.success(ways.homework.done)
    if (scratch.inClass && switchPatterne.value === 'afterClass') tellTeacher(address, 'afterHomeWork')
  }

  async function grantStars(): Promise<void> {
    // The workspace by itself has not asked who is signed in.
    if (!root.user.id) await root.GetUsersProfile()
    await $Ajax.StarGrant({
      add_user_id_list: [Number(root.user.id)],
      role_type: 12,
      relation_id: Number(homeworkId.value),
      relation_type_id: 2,
    })
    rewards.value++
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
      const known = works?.find(({ homework_id }) => String(homework_id) === id)
      if (homeworkId.value === id) projectId.value = String(known?.id ?? '')
    }
    await task
  }

  /** Also for the page that comes when this one is loaded anew. */
  function keepId(id: string): void {
    newId = ''
    projectId.value = id
    rememberWindow({ homeworkId: homeworkId.value, projectId: id })
  }

  /** The next save makes a work of its own. */
  function forgetWork(): void {
    keepId('')
    homeWorkSubmit = 0
  }

  const student = () => String(root.user.id ?? '')

  /** What the student has made before, and not saved, goes to the works. */
  const saveLeft = latestRun(async () => {
    try {
      await saveLeftProjects(student(), requestId, async ({ archive, title, workId: projectId = '' }) => {
        const { data: grant } = await $Ajax.OssAuth({ bz_id })
        await send('work', { title, projectId, homeworkId: '', courseId: '' }, grant, archive)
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
    if (opened && !homeworkId.value) forgetWork()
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
      await setHomeWorkInfo(homeworkParam)
      if (!isAgain && homework.value?.name) project.setProjectName(workTitle(homework.value.name))
      if (!projectId.value || project.config.projectName) return
      const work = await $Ajax.GetProject({ id: projectId.value, params: {} }).catch(() => undefined)
      if (work && !project.config.projectName) project.setProjectName(workTitle(work.project.name))
    },

    async newBuild(): Promise<void> {
      if ((await mayReplace()) && (await load(newProject))) keepId('')
    },
    /** The student has chosen another project. */
    async replace(request: LoadRequest): Promise<boolean> {
      return (await mayReplace()) && open(request)
    },

    openSample: (sample: PythonSample) => open(fromSample(sample)),
    /** Opens the homework that the class names. @param isOpen only its brief is missing */
    async resetHomeWorkInfo(isOpen = false): Promise<boolean> {
      const id = controller.value?.homeWorkId
      if (!id) return false
      const task = scratch.afterHomeWorksList.find(entry => String(entry.id) === String(id))
      // As at the start: the open project must not be handed in for it.
      if (task && !isOpen && !(await load(fromHomework(task)))) return false
      await setHomeWorkInfo(String(id))
      return true
    },
    /** A task of the lesson has come: it takes the place of a homework. */
    beginTask(sample: PythonSample): void {
      homeworkId.value = ''
      courseId.value = String(sample.id ?? '')
      forgetWork()
    },
    /** The teacher has passed the homework. */
    async finishHomework(inClass: boolean): Promise<void> {
      const id = controller.value?.homeWorkId
      controller.value?.setSwitchPatterne?.({ mode: inClass ? 'classRoom' : '', homeWorkId: '' })
      if (!inClass) return saveWorks()
      if (id) homeworkId.value = String(id)
      // The class goes on with its tasks, also when the page is loaded anew.
      classKeys.homework.forget()
      return submitHomeWork()
    },
    /** The window closes: what was handed in once is handed in again. */
    keep: () =>
      (homeWorkSubmit > 0 || projectId.value) && homeworkId.value ? submitHomeWork() : saveWorks(),
  }
})
