import { reactive } from 'vue'
import { now } from '#common/clock'
import { reportError } from '#common/error-report'
import { checkHasAudioDevice, checkHasVideoDevice, destroyTrack } from '#common/media-access'
import type { ClassInfo } from '#common/school/class-info'
import type { ClassLogin } from '#common/school/class-login'
import type { Question, Teacher } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import type { SaveOptions } from '#ide/gui/session/save'
import type { Sample } from '#ide/gui/store/project'
import { classKeys, clearClassKeys, enterRoom } from '../../class-window/class-keys'
import { adaptIde, type IdeHandle } from '../../class-window/ide-adapter'
import { saveWork } from '../../class-window/save-work'
import { storedProject } from '../../class-window/stored-project'
import { guardLinks, reportAppProcess, sendDeviceInfo } from '../../class-window/window-duties'
import { closeHomePage, endApp } from '../../shell/class-window'
import type { ClassroomController, ClassroomRtc, ClassVideoInfo } from '../../shell/classroom-controller'
import { $vloading } from '../../shell/services/loading-cover'
import { $msgBox } from '../../shell/services/message-box'
import { $vmessage } from '../../shell/services/toast'
import { $tracker } from '../../shell/services/tracker'
import { useRootStore } from '../../shell/stores/root'
import { useScratchStore } from '../../shell/stores/scratch'
import { clientVersion } from '../../shell/version'
import { ClassModel, RaiseHandState } from '../../shell/vocabulary/classroom'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import { WebConfig } from '../../shell/web-config'
import { useChatStore } from '../chat/chat-store'
import { ClassFlow } from '../connection/class-flow'
import { ClassSocket, type SocketController } from '../connection/class-socket'
import { WebImCtrl } from '../connection/web-im-ctrl'
import { uncheckedDevices } from '../device-check/check-record'
import { localVideoAddress } from '../film/local-courseware'
import { DesktopTrtc } from '../media/desktop-trtc'
import { logMedia } from '../media/media-events'
import { takeScreenshot } from '../media/screenshot'
import { shareScreen } from '../media/share-screen'
import { WebTrtc } from '../media/web-trtc'
import { ClassRoom } from '../people/class-room'
import { QuestionTimer } from '../questions/question-timer'
import { RoomStatus } from '../steering/room-status'
import { SignallingMsg } from '../steering/signalling-msg'
import { initialStudentStatus, type StudentStatus } from '../steering/student-status'
import type { ClassWorkspace } from '../work/class-workspace'
import { CourseWorkCtrl } from '../work/course-work-ctrl'
import { type MainScratchParams, newWork } from '../work/open-project'
import { askMainQuestion, type LessonVideo } from './class-commands'
import { CollectData } from './collect-data'
import { Dormancy } from './dormancy'
import { startHeartBeat } from './heart-beat'
import { SystemTip } from './system-tip'
import { startPing } from './website-ping'

/** So long the last messages have to leave. */
const quitPause = 200

/** The fields that the teacher steers stand on the controller itself. */
const WithStudentStatus = class {
  constructor() {
    Object.assign(this, initialStudentStatus())
  }
} as new () => StudentStatus

/** Holds one class together: its panels and widgets reach everything of it through the store's `scratchController`. */
export class ScratchController extends WithStudentStatus implements ClassroomController, SocketController {
  readonly classType: 'scratch' | 'rovik' | 'python' = 'scratch'
  /** The IDE's folder, beside that of the class client. */
  readonly ideFolder: 'ide' | 'ide_rovik' = 'ide'
  /** How many failures the IDE tells of until even its default project cannot be opened. */
  readonly loadFailures: number = 2
  /** Milliseconds of the cover over the page: of each step, until the work counts as done, until the cover goes. */
  protected readonly loadingTimes = { step: 50, work: 0, end: 500 }
  /** Keeping the open work may take long on a slow computer; after so many milliseconds it counts as failed. */
  protected readonly keepingLimit: number = 60_000
  /** Set from the entry into a class until its end. */
  roomId: number | null = null
  /** The shared screen; set while the student shares it. */
  inScreenshare = false
  localScreenId: string | null = null
  teacherAudioVolume = 0.5
  /** The panel with the lesson's video is open. */
  classVideoStatus = false
  imVisible = false
  /** Messaging is ready. */
  imStatus = false
  /** What the last device check has found. */
  deviceStatus = uncheckedDevices()
  submitHomeworkButton = false
  nowQuestion: QuestionTimer | null = null
  /** The teacher; `id` is "t-" and the number that `_id` holds. */
  receiver: (Omit<Teacher, 'id'> & { _id: number; id: string }) | null = null
  classVideoInfo: ClassVideoInfo = {
    id: '',
    data: null,
    currentTime: 0,
    questionId: null,
    limitTime: 0,
    playStatus: true,
    end: false,
  }
  /** The cover over the page until the IDE has loaded; `progress` in percent. */
  loading = { mask: true, progress: 0, lifts: false }
  mainScratchParams = newWork()
  webrtc: ClassroomRtc | null = null
  /** Of the upload of a course work, in percent. */
  uploadProjectProgress = 0
  socket: ClassSocket | null = null
  /** The teacher's commands and the reports to the teacher, from the entry into a class on. */
  webim: ClassFlow | null = null
  /** Of the page's kind of class. */
  workspace: ClassWorkspace | null = null
  /** There while its panel is. */
  lessonVideo: LessonVideo | null = null
  ideGui: IdeHandle | null = null

  readonly roomStatus: RoomStatus
  readonly signallingMsg: SignallingMsg
  readonly classRoom: ClassRoom
  readonly webImCtrl: WebImCtrl
  readonly systemTip: SystemTip
  readonly collectData: CollectData
  readonly dormancy: Dormancy
  readonly courseWorkCtrl: CourseWorkCtrl

  /** What runs as long as the page, and what ends it. */
  private readonly duties: (() => void)[]
  private loadingTimer: ReturnType<typeof setInterval> | undefined
  /** Whether a kept project may take the place of the one that the IDE shows first, once that is known. */
  private opensOther: boolean | undefined
  private raiseHandTimer: ReturnType<typeof setInterval> | undefined

  constructor() {
    super()
    // The parts change the controller too, and the page has to notice.
    const controller = reactive(this) as this
    // In this order; a new part joins the list.
    this.roomStatus = new RoomStatus(controller)
    this.signallingMsg = new SignallingMsg(controller)
    this.classRoom = new ClassRoom(controller)
    this.webImCtrl = new WebImCtrl(controller)
    this.systemTip = new SystemTip(controller)
    this.collectData = new CollectData(controller)
    this.dormancy = new Dormancy(controller)
    this.courseWorkCtrl = new CourseWorkCtrl(controller)
    this.duties = [startHeartBeat(controller), guardLinks()]
    // biome-ignore lint/correctness/noConstructorReturn: nobody may hold the object that the page does not watch
    return controller
  }

  get user(): Partial<Student> {
    return useRootStore().user
  }

  get inClass(): boolean {
    return this.roomId !== null
  }

  private get ideFrame(): HTMLIFrameElement | null {
    return document.querySelector('#ideIframe')
  }

  /** Window of the IDE's frame. */
  get ideIframe(): Window | null {
    return this.ideFrame?.contentWindow ?? null
  }

  /** Waits for the IDE in the frame and takes hold of it. */
  init(): Promise<void> {
    // Not sooner: a frame that is touched before its page has come keeps its empty window, without our start-up script.
    this.ideFrame?.addEventListener('load', () => this.setLeavingQuestion(), { once: true })
    this.startLoading()
    storedProject.read().then(
      kept => (this.opensOther = kept !== undefined),
      () => {},
    )
    let failures = 0
    return new Promise(done => {
      window.tavoIdeLoad = result => {
        // Without the default project there is nothing to work with.
        if (result?.code) return void (++failures >= this.loadFailures && this.tavoIdeLoadError())
        const ide = this.ideIframe?.tavoIde
        if (!ide || this.ideGui) return
        this.setLeavingQuestion()
        this.ideGui = adaptIde(ide, this)
        ide.setUserInfo({ nickname: this.user.nickname || this.user.name })
        this.takeWindow()
        this.overLoading().then(done)
      }
    })
  }

  /** The student can work: the window is the class's own, and the main window is not needed any more. */
  protected takeWindow(): void {
    this.socket = new ClassSocket(this)
    window._reload = () => void this.reload()
    this.setLogsDefaultInfo()
    this.dormancy.listen()
    sendDeviceInfo().catch(() => {})
    closeHomePage()
  }

  /** The IDE always asks before it is left. A window of the application asks by itself, a browser for unsaved work. */
  private setLeavingQuestion(): void {
    if (!this.ideIframe) return
    const hasUnsavedWork = () => this.ideGui?.openProject.unsaved || undefined
    this.ideIframe.onbeforeunload = globalThis.tavomiDesktop ? null : hasUnsavedWork
  }

  setLogsDefaultInfo(): void {
    const { id, name, nickname } = this.user
    $tracker.addDefaultParams({
      version: globalThis.tavomiDesktop?.facts.version ?? '',
      user_id: id,
      ide_version: this.ideGui?.getIdeVersion(),
      user_name: name || nickname,
      screenshot: sessionStorage.getItem('getScreenMediaJSExtensionId') !== null,
    })
  }

  tavoIdeLoadError(): void {
    const notice = { title: '电脑资源不足', msg: '请点击确认关闭应用后手动重启应用' }
    $msgBox.alert({ ...notice, confirmButtonText: '确认' }).then(endApp)
  }

  startLoading(): void {
    clearInterval(this.loadingTimer)
    this.loadingTimer = setInterval(() => {
      this.loading.progress++
      if (this.loading.progress > 80) clearInterval(this.loadingTimer)
    }, this.loadingTimes.step)
  }

  async overLoading(): Promise<void> {
    const { work, end } = this.loadingTimes
    if (work) await new Promise(done => setTimeout(done, work))
    clearInterval(this.loadingTimer)
    this.loading.progress = 100
    this.loading.lifts = this.opensOther === false
    await new Promise(done => setTimeout(done, end))
    // On a slow computer the student could begin to work in a project that goes away again.
    if (!this.opensOther) this.uncover()
  }

  /** The project that the student goes on with is open. */
  uncover(): void {
    this.loading.mask = false
  }

  /** Opens the project that was kept for this class or window; false when there is none. */
  async loadLocalProject(): Promise<boolean | undefined> {
    return this.ideGui?.loadLocalProject().catch(() => void $vmessage.error('上次的作品载入失败'))
  }

  async setRoomId(id: number): Promise<void> {
    this.roomId = id
    $tracker.addDefaultParams({ room_id: id })
    await enterRoom(id)
  }

  checkLocalStorage(): Promise<void> {
    return clearClassKeys()
  }

  addTeacher({ study_schedule }: Partial<ClassInfo>): void {
    const teacher = study_schedule?.teacher
    this.receiver = teacher ? { ...teacher, _id: teacher.id, id: `t-${teacher.id}` } : null
    this.webim = this.receiver && new ClassFlow(this, this.receiver.id)
  }

  setClassVideoInfo(fields: ClassVideoInfo): void {
    const given = Object.entries(fields).filter(([, value]) => value !== undefined)
    Object.assign(this.classVideoInfo, Object.fromEntries(given))
    this.saveClassVideoData()
  }

  saveClassVideoData(): void {
    if (this.classVideoInfo.data) classKeys.videoInfo.write(this.classVideoInfo)
  }

  /** After a reload in class the lesson's video goes on where it was. */
  getLocalClassVideoData(): void {
    const mainQuestion = classKeys.mainQuestion.read()
    const homework = classKeys.homework.read()
    // A homework that is open has taken the question's place.
    if (homework !== undefined) this.workspace?.reopenHomework?.(homework)
    else if (mainQuestion !== undefined) askMainQuestion(this, mainQuestion)
    const stored = classKeys.videoInfo.read()
    if (!stored?.id || stored.id !== this.classVideoInfo.id) return
    const stays = mainQuestion !== undefined || homework !== undefined || stored.end === true
    const held = this.roomStatus.roundTableModel || stays
    Object.assign(this.classVideoInfo, stored, held && { playStatus: false })
    if (stays) this.lessonVideo?.loadVideoData()
    else this.lessonVideo?.init(false)
  }

  /** The student has come in: the lesson goes on where it was, and then with what the teacher has sent meanwhile. */
  enterLesson(): void {
    this.getLocalClassVideoData()
    this.webim?.entered()
  }

  setImVisible(visible: boolean): void {
    this.imVisible = visible
    if (visible) useChatStore().SET_HAS_NEW_MESSAGE(false)
  }

  setLockStatus(locked: boolean): void {
    this.lock = locked
  }

  setVideoLock(locked: boolean): void {
    this.videoLock = locked
  }

  setVideoPlay(plays: boolean): void {
    this.videoPlay = plays
  }

  setTeacherCameraSetTopStatus(isOnTop: boolean): void {
    this.teacherCameraSetTopStatus = isOnTop
  }

  setTeacherCameraStatus(on: boolean): void {
    this.teacherCameraStatus = on
  }

  setTeacherAudioStatus(on: boolean): void {
    this.teacherAudioStatus = on
  }

  setTeacherAudioVolume(volume: number): void {
    this.teacherAudioVolume = volume
  }

  setSubmitHomeworkButton(on: boolean): void {
    this.submitHomeworkButton = on
  }

  setStudentAudioStatus(on: boolean): void {
    if (on === this.studentAudioStatus) return
    this.studentAudioStatus = on
    if (on) this.webrtc?.unmuteAudio()
    else this.webrtc?.muteAudio()
  }

  startRaiseHandTime(): void {
    if (this.raiseHandStatus !== RaiseHandState.start) return
    clearInterval(this.raiseHandTimer)
    const count = () => {
      this.raiseHandTime = Math.max(0, Math.round(now() / 1000 - this.raisedAt))
    }
    count()
    this.raiseHandTimer = setInterval(count, 1000)
  }

  setMainScrathParams(fields: Partial<MainScratchParams>): void {
    Object.assign(this.mainScratchParams, fields)
  }

  /** Opens a project of the lesson. The next save makes a new work of it. */
  async loadProject(url: string, sample?: Sample): Promise<void> {
    if (!url) throw new Error('url为空')
    this.mainScratchParams.id = null
    const fresh = `${url}${url.includes('?') ? '&' : '?'}t=${Date.now()}`
    try {
      await this.ideGui?.loadProject(fresh, sample)
    } catch (error) {
      const environment = WebConfig.testEvn ? 'development' : 'production'
      const extra = { logger: '加载项目失败', url }
      reportError(new Error('loadProjectError', { cause: error }), {
        release: clientVersion,
        environment,
        extra,
      })
      throw error
    }
  }

  /** Address of the downloaded copy of a video, or the address itself. */
  getLocalVideoUrl(address: string): string {
    return this.inClass ? localVideoAddress(address) : address
  }

  /** From the entry into a class on, as long as the page. */
  pingWebsite(): void {
    this.duties.push(startPing(this))
  }

  async saveProject(options?: SaveOptions): Promise<unknown> {
    if (!this.ideGui) throw new Error('no IDE')
    return this.ideGui.saveProjectOnProgress(options)
  }

  /** @param pauseTime second of the lesson's video at which the question stands */
  setNowQuestion(question: Question, pauseTime?: number): void {
    this.nowQuestion?.clearTimer()
    this.nowQuestion = new QuestionTimer(question, this, pauseTime)
    this.nowQuestion.ask()
  }

  setDefaultConfig(): void {
    this.lock = false
    this.videoLock = false
  }

  createWebrtc(login: ClassLogin): void {
    const isDesktop = useScratchStore().serverConfig.trtc_model === 'electron' && WebConfig.isZireru
    const entry = { ...login, room_id: this.roomId ?? 0 }
    const webrtc = reactive(isDesktop ? new DesktopTrtc(entry, this) : new WebTrtc(entry, this))
    this.webrtc = webrtc
    webrtc.start()
    this.createSocket()
  }

  createSocket(): void {
    this.socket?.init()
  }

  changeClassModel(model: ClassModel): void {
    this.classModel = model
    if (!this.webrtc) return
    this.webrtc.switchModel()
    const name = model === ClassModel.audio ? '语音' : '视频'
    logMedia('info', TrackerEvent.WEBRTC_CTRL, `切换到${name}模式`)
  }

  async autoCheckDevice(): Promise<boolean> {
    const { deviceStatus } = this
    deviceStatus.auto_check_camera = await checkHasVideoDevice()
    deviceStatus.auto_check_mic = await checkHasAudioDevice()
    return deviceStatus.auto_check_camera && deviceStatus.auto_check_mic
  }

  screenshare(): Promise<MediaStream> {
    return shareScreen(this.deviceStatus.auto_check_mic)
  }

  destroyAllTrack(): void {
    destroyTrack(this.classRoom.localStudent?.videoStream)
  }

  private leaveRoom(): void {
    this.webrtc?.destroy().catch(() => {})
    this.webrtc = null
  }

  /** The window is about to close in class. */
  async quitClass(): Promise<void> {
    void this.webim?.sendQuitAppMsg()
    this.leaveRoom()
    $tracker.info({ event_id: TrackerEvent.EXIT_APP, tags: [TrackerTag.classRecord], code: 0 }, true)
    await new Promise(done => setTimeout(done, quitPause))
  }

  screenshot(): Promise<Blob> {
    return takeScreenshot()
  }

  setClassInfo2Window(fields: NonNullable<Window['classInfo']>): void {
    window.classInfo = { ...window.classInfo, ...fields }
  }

  /** Keeps the open work on this computer, for the page that is loaded anew. */
  protected async keepWork(): Promise<void> {
    await this.ideGui?.saveLocalProject()
  }

  /** Loads the window anew, with the open work as it is. If that cannot be kept, the student decides. */
  async reload(): Promise<void> {
    void reportAppProcess()
    // What the teacher sends from here on is for the new page.
    await this.webImCtrl.logout()
    const keep = () =>
      Promise.race([
        this.keepWork(),
        new Promise((_, fail) => setTimeout(fail, this.keepingLimit, new Error('not kept in time'))),
      ])
    if ((await saveWork(keep)) === undefined) return this.webImCtrl.login()
    $vloading.show('作品保存中')
    this.leaveRoom()
    if (this.ideIframe) this.ideIframe.onbeforeunload = null
    location.reload()
  }

  /** Leaves the class. */
  async logout(): Promise<void> {
    this.dormancy.removeListener()
    this.setDefaultConfig()
    this.setImVisible(false)
    this.destroyAllTrack()
    this.leaveRoom()
    await this.socket?.destroy()
    this.roomStatus.rList = []
    this.stopTimers()
    await this.ideGui?.clearLocalProject()
    this.roomId = null
    await this.webImCtrl.logout()
    this.setClassInfo2Window({ inClass: false })
    useScratchStore().SET_IN_CLASS(false)
    await this.workspace?.classLeft?.()
  }

  private stopTimers(): void {
    this.nowQuestion?.clearTimer()
    clearInterval(this.raiseHandTimer)
  }

  /** The page goes, and with it all that runs for it. */
  release(): void {
    this.stopTimers()
    this.dormancy.removeListener()
    for (const end of this.duties) end()
    clearInterval(this.loadingTimer)
    this.systemTip.stop()
    this.ideGui?.release()
    void this.socket?.destroy()
    this.leaveRoom()
    this.classRoom.release()
  }
}

/** The controller of the page's class. */
export function classController(): ScratchController | null {
  return useScratchStore().scratchController as ScratchController | null
}
