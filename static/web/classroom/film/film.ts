import { nextTick, reactive } from 'vue'
import { Emitter } from '#common/emitter'
import type { VideoInfo } from '#common/school/class-socket'
import type { PausePoint, Question } from '#common/school/lesson'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import type { ClassVideoInfo, LessonFilm } from '../../shell/player/lesson-film'
import type { TimeReport } from '../../shell/player/player'
import { $previewPic } from '../../shell/services/picture-viewer'
import { logInClass } from '../../shell/services/tracker'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { Chat } from '../chat/chat'
import type { Connection } from '../connection/connection'
import { questionsAt } from '../connection/lesson'
import { localVideoAddress } from '../connection/local-courseware'
import type { Media } from '../media/media'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import type { Work } from '../workspace/work'
import { LookBack } from './look-back'
import { playingAddress } from './playing-address'
import { PracticeGuide } from './practice-guide'
import { reachedPause, sortPauses } from './stops'

interface Above {
  connection: Connection
  steering: Steering
  media: Media
  chat: Chat
  questions: Questions
  work: Work
}

/** What shows the film, while it stands on the page. */
export interface FilmPlayer {
  readonly videoDom: HTMLVideoElement | null
  /** Second of the film, and its length. */
  readonly nowTime: number
  readonly totalTime: number
  readonly playStatus: boolean
  init(pauses?: PausePoint[]): Promise<void>
  play(): Promise<unknown>
  pause(hold?: boolean): void
  setLimit(on: boolean, second?: number): void
  /** Resolves as soon as nothing else has the student's attention. */
  whenFree(): Promise<void>
}

/** The lesson's film: its place and its stops. At a stop it opens a question, awaits its end and plays on. */
export class Film extends Watched implements LessonFilm {
  /** `plays`: several times a second while it does. */
  readonly events = new Emitter<{ plays: [] }>()
  /** Pages watch it to its depth: address and stops of the film change. */
  readonly classVideoInfo: ClassVideoInfo = reactive({
    id: '',
    data: null,
    currentTime: 0,
    questionId: null,
    limitTime: 0,
    playStatus: true,
    end: false,
  })
  readonly lookBack: LookBack
  /** It plays, or another one that the lesson shows. */
  classVideoStatus = false
  /** It can be seen. */
  isShown = false
  /** It stands where the student practises beside it. */
  practice = false
  /** Address of the film that explains an answer. */
  explanation = ''
  /** That film fills the screen. */
  full = false
  readonly guide: PracticeGuide
  private player: FilmPlayer | undefined
  /** Resolves once a player stands on the page: the class may have begun before its panels have come. */
  private readonly hasPlayer: Promise<void>
  private playerStands = () => {}
  /** The pause point reached last. */
  private nowPoint: PausePoint | undefined
  private videoEnd = false
  /** The present start and the present question: what older ones still bring does not count. */
  private start = 0
  private asking = 0

  constructor(readonly above: Above) {
    super()
    this.lookBack = new LookBack(above.steering)
    this.guide = new PracticeGuide(above.chat)
    this.hasPlayer = new Promise(done => (this.playerStands = done))
    if (above.work.workspace.listsTasks) this.classVideoInfo.level = 0
  }

  get inClass(): boolean {
    return this.above.connection.inClass
  }

  get videoLock(): boolean {
    return this.above.steering.videoLock
  }

  get canRefresh(): boolean {
    return this.above.steering.canRefresh
  }

  get voices() {
    return this.above.media.voices
  }

  get deviceData() {
    return this.above.media.deviceData
  }

  getLocalVideoUrl(address: string): string {
    return this.inClass ? localVideoAddress(this.above.connection, address) : address
  }

  /** The player stands on the page. Hands back what takes it away. */
  attach(player: FilmPlayer): () => void {
    this.player = player
    this.playerStands()
    return () => {
      this.player = undefined
      this.start++
      this.asking++
      this.above.questions.endAnnouncement()
      this.above.questions.showsPanel = false
      Object.assign(this, { isShown: false, practice: false, explanation: '', full: false })
      this.guide.end()
    }
  }

  // Its place

  setClassVideoInfo(fields: ClassVideoInfo): void {
    const given = Object.entries(fields).filter(([, value]) => value !== undefined)
    Object.assign(this.classVideoInfo, Object.fromEntries(given))
    this.saveClassVideoData()
  }

  saveClassVideoData(): void {
    if (this.classVideoInfo.data) classKeys.videoInfo.write(this.classVideoInfo)
  }

  /** After a reload in class it goes on where it was. */
  restore(): void {
    const { steering, work } = this.above
    const mainQuestion = classKeys.mainQuestion.read()
    const homework = classKeys.homework.read()
    // A homework that is open has taken the question's place.
    if (homework !== undefined) work.workspace.reopenHomework?.(homework)
    else if (mainQuestion !== undefined) this.askMainQuestion(mainQuestion)
    const stored = classKeys.videoInfo.read()
    if (!stored?.id || stored.id !== this.classVideoInfo.id) return
    const stays = mainQuestion !== undefined || homework !== undefined || stored.end === true
    const held = steering.roomStatus.roundTableModel || stays
    Object.assign(this.classVideoInfo, stored, held && { playStatus: false })
    if (stays) this.loadVideoData()
    else void this.init(false)
  }

  /** Answers whether the film is still wanted then. */
  private async load(): Promise<boolean> {
    const own = ++this.start
    this.nowPoint = undefined
    this.videoEnd = false
    const video = this.classVideoInfo.data
    if (!video) return false
    const url = await playingAddress(video.id, () => own === this.start)
    await this.hasPlayer
    if (own !== this.start || !url) return false
    video.url = url
    sortPauses(video.pauses)
    await nextTick()
    await this.player?.init(video.pauses)
    this.lookBack.film = video
    this.saveClassVideoData()
    return own === this.start
  }

  /** Opens the film that the teacher has sent. @param closesQuestions what was open belongs to another one */
  async init(closesQuestions = true): Promise<void> {
    // The student has not entered the class yet, and will not miss the beginning.
    if (!this.classVideoInfo.id) return
    this.isShown = true
    $previewPic.close()
    // One that has ended is seen from its beginning; the stops that are done stay so.
    this.setClassVideoInfo({ end: false, ...(this.classVideoInfo.end && { currentTime: 0 }) })
    if (closesQuestions) this.hideAllQuestion()
    if (await this.load()) this.classVideoStatus = this.isShown
  }

  /** Makes it ready, to be opened later. */
  loadVideoData(): void {
    if (this.classVideoInfo.end) this.above.work.workspace.videoEnded?.()
    void this.load()
  }

  show(): void {
    if (!this.classVideoInfo.data || this.classVideoInfo.end) return
    this.isShown = true
    this.play()
    $previewPic.close()
  }

  hide(): void {
    this.pause(false)
    this.isShown = false
  }

  /** Plays on, unless it is hidden or has ended. */
  play(): void {
    if (!this.isShown || this.videoEnd) return
    // One that is still loading begins as it stands here.
    this.classVideoInfo.playStatus = true
    this.player?.play().catch(() => {})
    // Only the teacher ends a practice.
    if (this.nowPoint && !this.practice) this.passStop()
    this.saveClassVideoData()
    this.classVideoStatus = true
  }

  /** @param hold a page that is loaded anew stays paused */
  pause(hold = true): void {
    if (!this.isShown) return
    this.player?.pause(hold)
    this.classVideoStatus = false
  }

  save2Local(): void {
    const video = this.player?.videoDom
    // One that has not loaded yet knows no place.
    if (video?.readyState) this.setClassVideoInfo({ currentTime: video.currentTime })
  }

  // What the player tells

  tell(fields: Partial<VideoInfo>): void {
    this.above.connection.socket.sendVideo(fields).catch(() => {})
  }

  onPlay(flag: boolean): void {
    // It was put away while it loaded.
    if (!this.isShown) this.player?.pause(false)
    else this.above.work.workspace.videoStarts?.()
    if (flag) this.setClassVideoInfo({ playStatus: true })
  }

  onPause(hold: boolean, manual: boolean): void {
    this.setClassVideoInfo({ playStatus: !hold })
    if (manual) this.tell({ manualPauseTime: Date.now() })
  }

  tick({ limitTime, currentTime, realCurrentTime }: TimeReport): void {
    this.setClassVideoInfo({ limitTime, currentTime })
    this.events.emit('plays')
    this.recordVideoInfo()
    const reached = reachedPause(this.classVideoInfo.data?.pauses ?? [], realCurrentTime)
    if (!reached) return
    if (reached.point === this.nowPoint) this.player?.pause(false)
    else void this.stopAt(reached.point, reached.previous)
  }

  private recordVideoInfo(end = false): void {
    const { nowTime = 0, totalTime = 0, playStatus = false } = this.player ?? {}
    const fields = {
      currTime: nowTime,
      // A practice goes on while its part of the video is watched again.
      questionId: (this.practice && this.nowPoint?.question_id) || 0,
      end,
      videoId: this.classVideoInfo.data?.id ?? 0,
      manualPauseTime: 0,
      pause: !playStatus,
      totalSeconds: totalTime,
    }
    if (end) this.tell(fields)
    else this.above.connection.socket.sendVideoInfo(fields)
  }

  ended(): void {
    const { connection, questions, work } = this.above
    this.videoEnd = true
    this.hide()
    void connection.reports.notice({ title: `视频[${this.classVideoInfo.data?.name ?? ''}]观看结束` })
    this.recordVideoInfo(true)
    if (questions.current) questions.current.prevPauseTime = 0
    work.workspace.videoEnded?.()
    this.setClassVideoInfo({ end: true })
  }

  // Its stops

  questionAt(point: PausePoint | undefined): Question | undefined {
    return questionsAt(this.above.connection.lesson, 'VIDEO').find(({ id }) => id === point?.question_id)
  }

  /** @param pauseTime second of the film before which it stands */
  ask(question: Question, pauseTime?: number): void {
    const pauses = sortPauses(this.classVideoInfo.data?.pauses)
    const index = pauses.findIndex(({ question_id }) => question_id === question.id) + 1
    this.above.questions.begin(question, index, pauseTime)
  }

  private async stopAt(point: PausePoint, previous: number): Promise<void> {
    const { questions } = this.above
    this.nowPoint = point
    const question = this.questionAt(point)
    // Without a question the teacher leads on.
    if (!question) return this.pause(false)
    if (question.type === QuestionType.practice) return this.practise(question, previous)
    this.hide()
    const { type, id } = question
    logInClass(TrackerEvent.QUESTION, '到达中断点', { payload: { type, id } })
    // The time runs: what the student looks at must not hide the question.
    $previewPic.close()
    const own = ++this.asking
    await questions.announce(type)
    await this.player?.whenFree()
    if (own !== this.asking) return
    this.ask(question, previous)
    questions.showsPanel = true
    const { sample } = questions.current!
    if (type !== QuestionType.freeStyle || !sample || sample.mini_window) return
    this.freestyleQuestion()
    questions.tellBegin()
  }

  private practise(question: Question, previous: number): void {
    this.practice = true
    this.pause(false)
    this.player?.setLimit(true, Number(this.nowPoint?.pause_time))
    this.guide.begin()
    this.ask(question, previous)
  }

  /** Lets the student work freely on the current question. */
  freestyleQuestion(): void {
    const { questions, work } = this.above
    const { questionData } = questions.current!
    const keepsProject = questionData.location === 'MAIN' ? questionData.content : this.nowPoint
    this.setClassVideoInfo({ questionId: this.nowPoint?.question_id ?? null })
    work.workspace.startTask(keepsProject?.donot_load_project === true)
  }

  /** A question of the film is open or announced: the film has stopped for it, and not gone on yet. */
  private get waitsForAnswer(): boolean {
    return this.questionAt(this.nowPoint) !== undefined && !this.nowPoint?.flag
  }

  /** Lets the student work freely on a question of the lesson, unless one of the film is open. */
  askMainQuestion(id: unknown): void {
    if (this.waitsForAnswer) return
    const question = questionsAt(this.above.connection.lesson, 'MAIN').find(
      candidate => String(candidate.id) === String(id),
    )
    if (question?.type !== QuestionType.freeStyle) return
    this.ask(question, 0)
    this.hide()
    classKeys.mainQuestion.write(String(question.id))
    this.freestyleQuestion()
  }

  /**
   * The stop that the film has come to is done, and stays so when the page is loaded anew.
   * @param question it stands there; the film may have gone on meanwhile
   */
  passStop(question?: number): void {
    const { data, limitTime = 0 } = this.classVideoInfo
    const pauses = data?.pauses ?? []
    const point = question
      ? pauses.find(({ question_id }) => question_id === question)
      : // A page that was loaded anew there has not come to the stop again yet.
        (this.nowPoint ?? reachedPause(pauses, limitTime + 0.01)?.point)
    if (point) point.flag = true
    this.saveClassVideoData()
  }

  /** The open question is done. */
  closeQuestion(resumes: boolean): void {
    this.above.questions.showsPanel = false
    this.above.questions.endAnnouncement()
    if (resumes) this.show()
  }

  hideAllQuestion(): void {
    const { questions, work } = this.above
    this.asking++
    questions.endAnnouncement()
    questions.showsPanel = false
    if (this.explanation) this.explain('')
    work.submitHomeworkButton = false
    this.practice = false
    this.guide.end()
    this.player?.setLimit(false)
    void questions.courseWork.clear()
  }

  /** @param url none: it is over */
  explain(url: string): void {
    Object.assign(this, { explanation: url, full: false })
    this.classVideoStatus = url !== ''
  }

  /** The film that explained an answer has ended. */
  explained(): void {
    this.explain('')
    if (this.questionAt(this.nowPoint)?.type === QuestionType.subjectiveChoice) this.show()
  }
}
