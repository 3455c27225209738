import { nextTick, reactive, watch } from 'vue'
import { now } from '#common/clock'
import { Emitter } from '#common/emitter'
import type { VideoInfo } from '#common/school/class-socket'
import type { PausePoint, Question } from '#common/school/lesson'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import type { FilmPlace, LessonFilm } from '../../shell/player/lesson-film'
import type { TimeReport, VideoItem } from '../../shell/player/player-props'
import { $previewPic } from '../../shell/services/picture-viewer'
import { logInClass } from '../../shell/services/tracker'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { Chat } from '../chat/chat'
import type { Connection } from '../connection/connection'
import type { CustomMessageData } from '../connection/custom-message'
import { questionsAt } from '../connection/lesson'
import { localVideoAddress } from '../connection/local-courseware'
import type { Media } from '../media/media'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import type { Work } from '../workspace/work'
import { $preview, preview } from './film-dialog'
import type { FilmPlayer } from './film-player'
import { LookBack } from './look-back'
import { playingAddress } from './playing-address'
import { PracticeGuide } from './practice-guide'
import { reachedStop, sortStops } from './stops'

interface Above {
  connection: Connection
  steering: Steering
  media: Media
  chat: Chat
  people: People
  questions: Questions
  work: Work
}

/** The lesson's film: its place and its stops. At a stop it opens a question, awaits its end and plays on. */
export class Film extends Watched implements LessonFilm {
  /** `plays`: several times a second while it does. */
  readonly events = new Emitter<{ plays: [] }>()
  /** It goes on there after a reload. Pages watch it to its depth: address and stops of the film change. */
  readonly place: FilmPlace = reactive({
    id: '',
    data: null,
    currentTime: 0,
    questionId: null,
    limitTime: 0,
    playStatus: true,
    end: false,
  })
  readonly lookBack: LookBack
  /** It can be seen. */
  isShown = false
  /** It goes on, as far as stops and teacher are concerned; the student may have paused it. */
  isUnderWay = false
  /** It stands where the student practises beside it. */
  practice = false
  readonly guide: PracticeGuide
  private player: FilmPlayer | undefined
  /** Resolves once a player stands on the page: the class may have begun before its panels have come. */
  private readonly hasPlayer: Promise<void>
  private playerStands = () => {}
  /** The stop that it has come to last. */
  private lastStop: PausePoint | undefined
  private videoEnd = false
  /** It rests while teacher and student talk, unless somebody has let it play since. */
  private rests = false
  /** The present start and the present question: what older ones still bring does not count. */
  private start = 0
  private asking = 0

  constructor(readonly above: Above) {
    super()
    this.lookBack = new LookBack(above.steering)
    this.guide = new PracticeGuide(above.chat)
    this.hasPlayer = new Promise(done => (this.playerStands = done))
    if (above.work.workspace.listsTasks) this.place.level = 0
    const { people, questions, work } = above
    watch(
      () => people.hand.talks,
      talks => this.followTalk(talks),
    )
    questions.events.on('rewarded', question => this.passStop(question))
    questions.events.on('answered', () => this.resume())
    questions.events.on('closed', () => this.endPractice())
    work.events.on('passed', stars => this.taskPassed(stars))
  }

  /** The last one that the teacher has sent. */
  get video(): VideoItem | null {
    return this.place.data ?? null
  }

  private get stops(): PausePoint[] {
    return this.video?.pauses ?? []
  }

  /** The teacher has sent it, and it has not ended yet. */
  get isOpen(): boolean {
    return this.video !== null && !this.place.end
  }

  /** The student is to look at it, or at the one that explains an answer. */
  get isWatched(): boolean {
    return this.isUnderWay || this.above.questions.explanation !== ''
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
      this.isShown = false
      this.above.questions.close()
    }
  }

  // Its place

  setPlace(fields: FilmPlace): void {
    const given = Object.entries(fields).filter(([, value]) => value !== undefined)
    Object.assign(this.place, Object.fromEntries(given))
    this.keepPlace()
  }

  private keepPlace(): void {
    if (this.video) classKeys.filmPlace.write(this.place)
  }

  /** After a reload in class it goes on where it was. */
  restore(): void {
    const { work } = this.above
    const mainQuestion = classKeys.mainQuestion.read()
    const homework = classKeys.homework.read()
    // A homework that is open has taken the question's place.
    if (homework !== undefined) work.workspace.reopenHomework?.(homework)
    else if (mainQuestion !== undefined) this.askMainQuestion(mainQuestion)
    const stored = classKeys.filmPlace.read()
    if (!stored?.id || stored.id !== this.place.id) return
    Object.assign(this.place, stored)
    if (mainQuestion !== undefined || homework !== undefined || stored.end || stored.putAway) this.prepare()
    else void this.begin(false)
  }

  /** The teacher has sent it, perhaps once more. */
  open(data: CustomMessageData): void {
    logInClass(TrackerEvent.VIDEO_MSG, '收到视频消息', { payload: { id: data.id } })
    // The film closes it; a page that is loaded anew must not come back to it.
    classKeys.mainQuestion.forget()
    $preview.close()
    if (this.video?.id !== data.id) this.change(data)
    // One that is seen and was paused stays so.
    if (!this.isShown) this.place.playStatus = true
    this.rests = false
    this.above.work.leaveTask()
    void this.begin()
    this.above.chat.isOpen = true
  }

  /** Another one comes: nothing of the last one may be taken for its own. */
  private change(data: CustomMessageData): void {
    const { timer } = this.above.questions
    this.player?.close()
    this.isUnderWay = false
    this.lookBack.film = null
    preview.videoCurrentTime = 0
    if (timer) timer.prevPauseTime = 0
    const beginning = { currentTime: 0, limitTime: 0, questionId: null, playStatus: true }
    Object.assign(this.place, { data: { ...data, url: null }, ...beginning })
    this.keepPlace()
  }

  /** Answers whether the film is still wanted then. */
  private async load(): Promise<boolean> {
    const own = ++this.start
    this.lastStop = undefined
    this.videoEnd = false
    const { video } = this
    if (!video) return false
    const url = await playingAddress(video.id, () => own === this.start)
    await this.hasPlayer
    if (own !== this.start || !url) return false
    video.url = url
    video.pauses ??= []
    sortStops(video.pauses)
    await nextTick()
    await this.player?.init(video.pauses)
    this.lookBack.film = video
    this.keepPlace()
    return own === this.start
  }

  /** Shows it and plays it. @param closesQuestions what was open belongs to another one */
  async begin(closesQuestions = true): Promise<void> {
    // The student has not entered the class yet, and will not miss the beginning.
    if (!this.place.id) return
    this.isShown = true
    $previewPic.close()
    // One that has ended is seen from its beginning; the stops that are done stay so.
    this.setPlace({ end: false, putAway: false, ...(this.place.end && { currentTime: 0 }) })
    if (closesQuestions) this.above.questions.close()
    if (await this.load()) this.isUnderWay = this.isShown && this.place.playStatus !== false
  }

  /** Makes it ready, to be opened later. */
  private prepare(): void {
    if (this.place.end) this.above.work.workspace.videoEnded?.()
    void this.load()
  }

  /** Shows it again, and plays on. */
  resume(): void {
    if (!this.isOpen) return
    this.isShown = true
    this.place.putAway = false
    this.play()
    $previewPic.close()
  }

  /** The teacher hides it. It stays so when the page is loaded anew. */
  putAway(): void {
    if (this.isShown) this.setPlace({ putAway: true })
    this.hide()
  }

  hide(): void {
    this.pause(false)
    this.isShown = false
  }

  /** Unless it is hidden or has ended. The stop where it stands is done. */
  play(): void {
    if (!this.isShown || this.videoEnd) return
    // One that is still loading begins as it stands here.
    this.place.playStatus = true
    this.rests = false
    this.player?.play().catch(() => {})
    // Only the teacher ends a practice.
    if (this.lastStop && !this.practice) this.passStop()
    this.keepPlace()
    // There the student works beside it, whoever lets it play.
    this.isUnderWay = !this.practice
  }

  /** @param hold a page that is loaded anew stays paused */
  pause(hold = true): void {
    if (!this.isShown) return
    if (hold) this.staysPaused()
    this.player?.pause(hold)
    this.isUnderWay = false
  }

  private staysPaused(): void {
    // A page that is loaded anew in a practice has to come to its stop again.
    if (!this.practice) this.setPlace({ playStatus: false })
  }

  private followTalk(talks: boolean): void {
    const { rests } = this
    this.rests = talks
    if (talks) this.player?.pause(false)
    else if (rests && this.isShown && this.isUnderWay && this.place.playStatus !== false)
      this.player?.play().catch(() => {})
  }

  /** The teacher lets the student's films play: this one, and one that is looked at again. */
  playAll(): void {
    $preview.play()
    this.play()
  }

  pauseAll(): void {
    $preview.pause()
    this.pause()
  }

  readPlace(): void {
    const video = this.player?.videoDom
    // One that has not loaded yet knows no place.
    if (video?.readyState) this.setPlace({ currentTime: video.currentTime })
  }

  // What the player tells

  tell(fields: Partial<VideoInfo>): void {
    this.above.connection.socket.sendVideo(fields).catch(() => {})
  }

  onPlay(flag: boolean): void {
    // It was put away while it loaded, or teacher and student talk.
    if (!this.isShown || (this.rests && !flag)) this.player?.pause(false)
    else this.above.work.workspace.videoStarts?.()
    if (!flag) return
    this.rests = false
    this.isUnderWay = this.isShown && !this.practice
    this.setPlace({ playStatus: true })
  }

  onPause(hold: boolean, manual: boolean): void {
    // Whatever else stops it leaves open whether it is to play.
    if (hold) this.staysPaused()
    if (manual) this.tell({ manualPauseTime: now() })
  }

  tick({ limitTime, currentTime, realCurrentTime }: TimeReport): void {
    this.setPlace({ limitTime, currentTime })
    this.events.emit('plays')
    this.tellPlace()
    const reached = reachedStop(this.stops, realCurrentTime)
    if (!reached) return
    if (reached.point === this.lastStop) this.player?.pause(false)
    else void this.stopAt(reached.point, reached.previous)
  }

  private tellPlace(end = false): void {
    const { nowTime = 0, totalTime = 0, isPlaying = false } = this.player ?? {}
    const fields = {
      currTime: nowTime,
      // A practice goes on while its part of the video is watched again.
      questionId: (this.practice && this.lastStop?.question_id) || 0,
      end,
      videoId: this.video?.id ?? 0,
      manualPauseTime: 0,
      pause: !isPlaying,
      totalSeconds: totalTime,
    }
    if (end) this.tell(fields)
    else this.above.connection.socket.sendVideoInfo(fields)
  }

  ended(): void {
    const { connection, questions, work } = this.above
    this.videoEnd = true
    this.hide()
    void connection.reports.notice({ title: `视频[${this.video?.name ?? ''}]观看结束` })
    this.tellPlace(true)
    if (questions.timer) questions.timer.prevPauseTime = 0
    work.workspace.videoEnded?.()
    this.setPlace({ end: true })
  }

  // Its stops

  questionAt(point: PausePoint | undefined): Question | undefined {
    return questionsAt(this.above.connection.lesson, 'VIDEO').find(({ id }) => id === point?.question_id)
  }

  /** @param pauseTime second of the film before which it stands */
  ask(question: Question, pauseTime?: number): void {
    const index = sortStops(this.stops).findIndex(({ question_id }) => question_id === question.id) + 1
    this.above.questions.ask(question, { index, pauseTime })
  }

  private async stopAt(point: PausePoint, previous: number): Promise<void> {
    const { questions, work } = this.above
    this.lastStop = point
    const question = this.questionAt(point)
    // Without a question the teacher leads on.
    if (!question) return this.pause(false)
    // Beside the stage alone there is neither chat nor film, and nothing to work with.
    work.ide?.leaveFullScreen()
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
    const { sample } = questions.timer!
    if (type !== QuestionType.freeStyle || !sample || sample.mini_window) return
    this.setPlace({ questionId: id })
    work.startTask(point.donot_load_project === true)
    questions.tellBegin()
  }

  private practise(question: Question, previous: number): void {
    this.practice = true
    this.pause(false)
    this.player?.setLimit(true, Number(this.lastStop?.pause_time))
    this.guide.begin()
    this.ask(question, previous)
  }

  private endPractice(): void {
    this.asking++
    this.practice = false
    this.guide.end()
    this.player?.setLimit(false)
  }

  /** A question of the film is open or announced: the film has stopped for it, and not gone on yet. */
  private get waitsForAnswer(): boolean {
    return this.questionAt(this.lastStop) !== undefined && !this.lastStop?.flag
  }

  /** Lets the student work freely on a question of the lesson, unless one of the film is open. */
  askMainQuestion(id: unknown): void {
    if (this.waitsForAnswer) return
    const question = questionsAt(this.above.connection.lesson, 'MAIN').find(
      candidate => String(candidate.id) === String(id),
    )
    if (question?.type !== QuestionType.freeStyle) return
    const { questions, work } = this.above
    if (questions.isOpen && questions.current?.id !== question.id) {
      work.leaveTask()
      questions.close()
    }
    // The task must not stay behind what the student looks at.
    work.passed.close()
    $preview.close()
    $previewPic.close()
    this.ask(question, 0)
    this.hide()
    classKeys.mainQuestion.write(String(question.id))
    this.setPlace({ questionId: this.lastStop?.question_id ?? null })
    work.startTask(question.content?.donot_load_project === true)
  }

  /** Where the film stands, or stood last. A page that was loaded anew there has not come to it again yet. */
  private get stop(): PausePoint | undefined {
    return this.lastStop ?? reachedStop(this.stops, (this.place.limitTime ?? 0) + 0.01)?.point
  }

  /**
   * The stop that the film has come to is done, and stays so when the page is loaded anew.
   * @param question it stands there; the film may have gone on meanwhile
   */
  passStop(question?: number): void {
    const point = question ? this.stops.find(({ question_id }) => question_id === question) : this.stop
    if (point) point.flag = true
    this.keepPlace()
  }

  /** Whatever the student has done. The film stands where it was left. */
  private leaveQuestion(): void {
    const { chat, questions } = this.above
    classKeys.mainQuestion.forget()
    $preview.close()
    this.readPlace()
    chat.isOpen = true
    questions.close()
    this.passStop()
  }

  /** The teacher goes on. */
  skipQuestion(): void {
    const { questions, work } = this.above
    work.leaveTask()
    this.leaveQuestion()
    if (questions.timer?.isTask) {
      work.passed.close()
      questions.tellDuration()
    }
    this.resume()
  }

  /** @param stars for it, which come with the praise */
  private taskPassed(stars: number): void {
    const { questions, work } = this.above
    const standsAtTask = !this.stop?.flag && this.questionAt(this.stop)?.type === QuestionType.freeStyle
    this.leaveQuestion()
    // Without a task, the first question may have been about to come: the film has made room for it.
    if (!standsAtTask && !questions.timer?.isTask) this.resume()
    else if (standsAtTask || !this.isWatched) {
      work.passed.praise(stars)
      questions.tellDuration()
    }
  }
}
