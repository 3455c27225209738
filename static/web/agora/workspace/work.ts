import { Emitter } from '#common/emitter'
import type { CourseSample } from '#common/school/lesson'
import type { Sample } from '#ide/gui/store/project'
import { freshAddress } from '../../class-window/fresh-address'
import { adaptIde, type IdeHandle } from '../../class-window/ide-adapter'
import { askForUnsavedWork, greetIde, ideWindow, offerToIde, tellIde } from '../../class-window/ide-frame'
import { openKept } from '../../class-window/open-kept'
import { openLessonProject } from '../../class-window/open-lesson-project'
import { Watched } from '../../class-window/watched'
import { closeHomePage } from '../../shell/desktop-window'
import { useRootStore } from '../../shell/stores/root'
import { RewardKind } from '../../shell/vocabulary/classroom'
import type { Chat } from '../chat/chat'
import type { Connection } from '../connection/connection'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'

interface Above {
  connection: Connection
  chat: Chat
  people: People
  questions: Questions
}

type WorkEvents = {
  /** The task of this question. */
  handedIn: [question: number]
}

/** What the student makes: the IDE and its open project, the task, and handing it in. */
export class Work extends Watched {
  readonly events = new Emitter<WorkEvents>()
  /** The IDE in its frame, once it has loaded. */
  ide: IdeHandle | null = null
  /** Resolves once the student's own project of this class is open in it. */
  opened: Promise<unknown> = Promise.resolve()
  /** The cover over the page, and how far its rocket has come, in percent. */
  isCovered = true
  progress = 0
  /** The student works on a task, which can be handed in. */
  hasTask = false
  /** The student reads what there is to do. */
  readsTask = false
  /** The student is about to hand in; with a picture of the work, when there is one. */
  handsIn = false
  picture = ''
  private loadingTimer: ReturnType<typeof setInterval> | undefined

  constructor(readonly above: Above) {
    super()
    above.questions.events.on('closed', () => (this.hasTask = this.readsTask = this.handsIn = false))
  }

  /** The student has read the task, and works on it in the IDE. */
  get isOnTask(): boolean {
    return this.hasTask && !this.readsTask
  }

  /** Gets the page ready for the IDE that loads in its frame. Resolves when the IDE is there. */
  awaitIde(): Promise<void> {
    const root = useRootStore()
    const { connection } = this.above
    greetIde()
    // This page is there for nothing else.
    tellIde({ inClass: true })
    void offerToIde()
    return new Promise(done => {
      window.tavoIdeLoad = result => {
        const ide = ideWindow()?.tavoIde
        if (result?.code || !ide || this.ide) return
        this.ide = adaptIde(ide, {
          get me() {
            return root.user
          },
          get roomId() {
            return connection.lessonRoom
          },
        })
        ide.setToken(root.token)
        ide.setUserInfo({ nickname: root.user.nickname || root.user.name })
        askForUnsavedWork(() => this.ide)
        closeHomePage()
        done()
      }
    })
  }

  /**
   * The cover over the page goes by itself after about a second, or as soon as the class is known: work that begins
   * before that would have to make room for the project of this class.
   */
  startLoading(): void {
    this.loadingTimer = setInterval(() => {
      if (this.progress < 100) this.progress = Math.min(100, this.progress + Math.ceil(Math.random() * 10))
      else if (this.above.connection.startTime) this.uncover()
    }, 50)
  }

  uncover(): void {
    clearInterval(this.loadingTimer)
    this.isCovered = false
  }

  /** Opens the project that was kept for this class or window; false when there is none. */
  async openKept(): Promise<boolean | undefined> {
    return this.ide ? openKept(this.ide) : undefined
  }

  /** Opens a project of the lesson. What is unsaved of the open one goes to the student's works. */
  async openSample({ operation_guide, project_url }: CourseSample, task?: number): Promise<void> {
    await this.opened
    const { ide } = this
    if (!ide || !project_url) return
    // The teacher has sent its task again: what the student has already made of it stays open.
    if (task !== undefined && ide.openProject.sample?.task === task) return
    const sample = { ...(operation_guide !== undefined && { operation_guide }), ...(task && { task }) }
    await openLessonProject(this, project_url, sample, () => this.above.connection.inClass)
  }

  async loadProject(url: string, sample?: Sample): Promise<void> {
    await this.ide?.loadProject(freshAddress(url), sample)
  }

  /** The teacher has sent a project of the lesson. */
  async takeSample(id: string | undefined): Promise<void> {
    const { connection, questions } = this.above
    if (questions.isOpen) return
    const sample = connection.lesson.samples.find(sample => String(sample.id) === id)
    if (sample) await this.openSample(sample)
  }

  /** Lets the student work freely on the open question. */
  startTask(): void {
    this.hasTask = true
    this.ide?.leaveFullScreen()
    this.showTask()
    this.above.chat.isOpen = false
  }

  showTask(): void {
    this.readsTask = true
  }

  /** The student goes on in the IDE: nothing covers it. */
  hideTask(): void {
    this.readsTask = false
    this.above.chat.isOpen = false
  }

  async askToHandIn(): Promise<void> {
    this.picture = ''
    this.handsIn = true
    this.picture = (await this.ide?.getProjectCover().catch(() => '')) ?? ''
  }

  async handIn(): Promise<void> {
    const { connection, people, questions } = this.above
    // The box takes a moment to go.
    if (!questions.current) return
    const { id } = questions.current
    questions.close()
    this.events.emit('handedIn', id)
    // Both are kept from now on: the page may be loaded anew before they can leave.
    await Promise.all([
      connection.messages.deliverReply('自由题', String(id), connection.me.id),
      people.stars.book(RewardKind.freestyle),
    ])
  }

  release(): void {
    clearInterval(this.loadingTimer)
    this.ide?.release()
  }
}
