import { Emitter } from '#common/emitter'
import type { LastSubmit } from '#common/school/work'
import type { Sample } from '#ide/gui/store/project'
import type { SaveOptions } from '#ide/gui/works/save-options'
import { classKeys } from '../../class-window/class-keys'
import { freshAddress } from '../../class-window/fresh-address'
import type { IdeHandle } from '../../class-window/ide-adapter'
import { openKept } from '../../class-window/open-kept'
import { keptProjects } from '../../class-window/stored-project'
import { Watched } from '../../class-window/watched'
import type { PythonProjects } from '../../python/editor-calls'
import { reportFault } from '../../shell/error-reports'
import { $Ajax } from '../../shell/server-api'
import { logInClass } from '../../shell/services/tracker'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { Chat } from '../chat/chat'
import type { Connection } from '../connection/connection'
import type { CustomMessageData } from '../connection/custom-message'
import type { Media } from '../media/media'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import { BeginnerGuide } from './beginner-guide'
import type { ClassWorkspace, MakeWorkspace } from './class-workspace'
import { type MainScratchParams, newWork } from './first-project'
import { handIn } from './hand-in'
import { IdeSocket } from './ide-socket'
import { PassedWork } from './passed-work'
import { PyShareSocket } from './py-share-socket'

interface Above {
  connection: Connection
  steering: Steering
  media: Media
  chat: Chat
  questions: Questions
}

type WorkEvents = {
  /** The teacher has passed the open task, with so many stars. */
  passed: [stars: number]
  /** The Python editor is on the page. */
  editorStands: []
  /** It has opened what the window was opened for. */
  editorReady: []
}

/** What the student makes: the workspace and its open project, the task, and handing it in. */
export class Work extends Watched {
  readonly events = new Emitter<WorkEvents>()
  readonly workspace: ClassWorkspace
  /** The IDE in the page's frame, once it has loaded. */
  ide: IdeHandle | null = null
  /** The cover over the page until the workspace has loaded, and how far its rocket has come, in percent. */
  isCovered = true
  progress = 0
  /** It is about to go, and the student can begin below it. */
  lifts = false
  mainScratchParams = newWork()
  /** The homework that the page was opened for could not be had. */
  missesHomework = false
  /** The student works on a task, which can be handed in. */
  hasTask = false
  /** The student reads what there is to do. */
  readsTask = false
  /** What was handed in last. */
  lastSubmit: LastSubmit | null = null
  /** It can be published, after the lesson's video. */
  publishable: LastSubmit | null = null
  /** A work that is published, whose stars are still to be booked, and the address of its note. */
  unrewarded: { id: number; audioUrl: string } | null = null
  /** The student writes what goes with it, or sees the stars that it has brought. */
  isPublishing = false
  /** How far the task's upload is, in percent; unset while there is none. */
  uploadProgress: number | undefined
  /** Waits for a parent's telephone number, or for a student who goes on without. */
  awaitsPhone: (() => void) | undefined
  /** A Python class works on its tasks, or on what is to be done after it. */
  pythonMode: 'classRoom' | 'afterClass' | '' = ''
  homeWorkId: number | string = ''
  /** What the Python editor does with projects, once it stands on the page. */
  pythonProjects: PythonProjects | null = null
  /** How teacher and student see each other's IDE. */
  readonly ideSocket: IdeSocket
  readonly passed = new PassedWork()
  readonly beginnerGuide: BeginnerGuide
  private loadingTimer: ReturnType<typeof setInterval> | undefined
  /** A kept project may take the place of the one that the IDE shows first. */
  private mayOpenOther = false

  constructor(
    readonly above: Above,
    makeWorkspace: MakeWorkspace,
  ) {
    super()
    this.beginnerGuide = new BeginnerGuide(above.chat)
    const { socket } = above.connection
    this.ideSocket = new IdeSocket(this, socket)
    socket.register(this.ideSocket, new PyShareSocket(this, socket))
    above.questions.events.on('closed', () => (this.hasTask = false))
    this.workspace = makeWorkspace(this)
  }

  /** A question or task is announced, or the student works on it. */
  get awaitsAnswer(): boolean {
    const { current, announces } = this.above.questions
    // In a practice the student works beside the film; a homework can take the place of a task that was sent alone.
    const isInFront =
      current !== null && current.type !== QuestionType.practice && current.location !== 'MAIN'
    return announces !== undefined || isInFront || this.hasTask
  }

  /** The IDE can do without its cover sooner when no kept project will take the place of the first one. */
  lookForKept(): void {
    this.mayOpenOther = true
    keptProjects().then(
      kept => (this.mayOpenOther = kept.length > 0),
      () => {},
    )
  }

  startLoading(): void {
    clearInterval(this.loadingTimer)
    this.loadingTimer = setInterval(() => {
      this.progress++
      if (this.progress > 80) clearInterval(this.loadingTimer)
    }, this.workspace.loadingTimes.step)
  }

  async finishLoading(): Promise<void> {
    const { work, end } = this.workspace.loadingTimes
    if (work) await new Promise(done => setTimeout(done, work))
    clearInterval(this.loadingTimer)
    this.progress = 100
    this.lifts = !this.mayOpenOther
    await new Promise(done => setTimeout(done, end))
    // On a slow computer the student could begin to work in a project that goes away again.
    if (!this.mayOpenOther) this.uncover()
  }

  /** The project that the student goes on with is open. */
  uncover(): void {
    this.isCovered = false
  }

  /** Opens the project that was kept for this class or window; false when there is none. */
  async openKept(): Promise<boolean | undefined> {
    const { ide } = this
    const opened = ide ? await openKept(ide) : undefined
    // An older IDE cannot leave it.
    if (!opened) ide?.leaveMissingHomework?.(this.missesHomework)
    return opened
  }

  async loadLastSubmit(): Promise<LastSubmit> {
    const lesson = Number(this.above.connection.lesson?.id ?? null)
    const { data } = await $Ajax.GetLastSubmit({ study_schedule_id: lesson })
    this.lastSubmit = data
    return data
  }

  setMainScratchParams(fields: Partial<MainScratchParams>): void {
    Object.assign(this.mainScratchParams, fields)
  }

  /** Lets the student work freely on the open question. @param keepsProject in the project that is open */
  startTask(keepsProject: boolean): void {
    this.workspace.startTask(keepsProject)
  }

  showTask(): void {
    this.readsTask = true
    void this.above.questions.courseWork.count('checkTaskCardCount')
  }

  private get isHandedIn(): boolean {
    return this.above.questions.courseWork.homeworkInfo.status === 'success'
  }

  /** The teacher leads on from what is open. A work that is still on its way may come, too, or come once more. */
  leaveTask(): void {
    const { status } = this.above.questions.courseWork.homeworkInfo
    if (this.isHandedIn || status === 'uploading') classKeys.leftTask.write(true)
  }

  /** Whether a pass is for the task that the teacher has led on from, and not for what is open by now. */
  private passesLeftTask(): boolean {
    const leftTask = classKeys.leftTask.read() === true
    classKeys.leftTask.forget()
    return leftTask && !this.isHandedIn
  }

  /** The teacher has passed a work. */
  pass(data: CustomMessageData): void {
    if (data.workType !== 'afterHomeWork' && this.passesLeftTask()) return
    const stars = Number(data.value ?? 0)
    this.workspace.workPassed?.(data)
    if (data.workType === 'afterHomeWork') {
      this.passed.praise(stars, false)
      logInClass(TrackerEvent.PASS_WORK, '收到课后作业通过消息')
      return
    }
    logInClass(TrackerEvent.PASS_WORK, '收到作业通过消息')
    this.events.emit('passed', stars)
  }

  /** The teacher has sent a project of the lesson. */
  async takeSample(data: CustomMessageData): Promise<void> {
    if (await this.workspace.openSample(data)) this.above.chat.addSystemMsg(data)
  }

  setPythonMode({
    mode = '',
    homeWorkId = '',
    hasTask = false,
  }: Partial<Pick<Work, 'homeWorkId' | 'hasTask'>> & { mode?: Work['pythonMode'] }): void {
    this.pythonMode = mode
    this.homeWorkId = homeWorkId
    this.hasTask = hasTask
  }

  /** Opens a project of the lesson. The next save makes a new work of it. */
  async loadProject(url: string, sample?: Sample): Promise<void> {
    if (!url) throw new Error('url为空')
    this.mainScratchParams.id = null
    try {
      await this.ide?.loadProject(freshAddress(url), sample)
    } catch (error) {
      reportFault(new Error('loadProjectError', { cause: error }), { logger: '加载项目失败', url })
      throw error
    }
  }

  save(options?: SaveOptions): Promise<unknown> {
    return this.workspace.save(options)
  }

  /** Fails also when it takes too long. */
  keep(): Promise<unknown> {
    const { keepingLimit } = this.workspace
    const late = new Promise((_, fail) => setTimeout(fail, keepingLimit, new Error('not kept in time')))
    return Promise.race([this.workspace.keep(), late])
  }

  /** Fails when the work could not be saved. */
  handIn(): Promise<void> {
    return handIn(this)
  }

  release(): void {
    clearInterval(this.loadingTimer)
    this.ide?.release()
  }
}
