import { Emitter } from '#common/emitter'
import type { CourseSample } from '#common/school/lesson'
import type { Sample } from '#ide/gui/store/project'
import { freshAddress } from '../../class-window/fresh-address'
import { adaptIde, type IdeHandle } from '../../class-window/ide-adapter'
import { askForUnsavedWork, greetIde, ideWindow, offerToIde } from '../../class-window/ide-frame'
import { keepProject, openKept } from '../../class-window/keep-project'
import { openLessonProject } from '../../class-window/open-lesson-project'
import { Watched } from '../../class-window/watched'
import { closeHomePage } from '../../shell/desktop-window'
import { useRootStore } from '../../shell/stores/root'
import { RewardKind } from '../../shell/vocabulary/classroom'
import type { Connection } from '../connection/connection'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'

/** What the student makes: the IDE and its open project, and handing it in. */
export class Work extends Watched {
  readonly events = new Emitter<{ handedIn: [] }>()
  /** The IDE in its frame, once it has loaded. */
  ide: IdeHandle | null = null
  /** Resolves once the student's own project of this class is open in it. */
  opened: Promise<void> = Promise.resolve()
  /** The cover over the page, and how far its rocket has come, in percent. */
  isCovered = true
  progress = 0
  /** The student is about to hand in; with a picture of the work, when there is one. */
  handsIn = false
  picture = ''
  private loading: ReturnType<typeof setInterval> | undefined

  constructor(
    readonly connection: Connection,
    readonly people: People,
    readonly questions: Questions,
  ) {
    super()
    questions.events.on('closed', () => (this.handsIn = false))
  }

  /** The student works on a task, which can be handed in. */
  get hasTask(): boolean {
    return this.questions.isTask
  }

  /** Gets the page ready for the IDE that loads in its frame. Resolves when the IDE is there. */
  awaitIde(): Promise<void> {
    const root = useRootStore()
    const { connection } = this
    greetIde()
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
    this.loading = setInterval(() => {
      if (this.progress < 100) this.progress = Math.min(100, this.progress + Math.ceil(Math.random() * 10))
      else if (this.connection.startTime) this.uncover()
    }, 50)
  }

  uncover(): void {
    clearInterval(this.loading)
    this.isCovered = false
  }

  /** Opens what was kept of the class's project, and keeps it from here on. */
  async openKept(): Promise<void> {
    if (!this.ide) return
    await openKept(this.ide)
    keepProject(this.ide)
  }

  /** Opens a project of the lesson. What is unsaved of the open one goes to the student's works. */
  async openSample({ operation_guide, project_url }: CourseSample, task?: number): Promise<void> {
    await this.opened
    const { ide } = this
    if (!ide || !project_url) return
    // The teacher has sent its task again: what the student has already made of it stays open.
    if (task !== undefined && ide.openProject.sample?.task === task) return
    const loadProject = (url: string, sample?: Sample) => ide.loadProject(freshAddress(url), sample)
    const sample = { ...(operation_guide !== undefined && { operation_guide }), ...(task && { task }) }
    const page = { ide, loadProject }
    await openLessonProject(page, project_url, sample, () => this.connection.inClass)
  }

  /** The teacher has sent a project of the lesson. */
  async takeSample(id: string | undefined): Promise<void> {
    if (this.questions.isOpen) return
    const sample = this.connection.lesson.samples.find(sample => String(sample.id) === id)
    if (sample) await this.openSample(sample)
  }

  async askToHandIn(): Promise<void> {
    this.picture = ''
    this.handsIn = true
    this.picture = (await this.ide?.getProjectCover().catch(() => '')) ?? ''
  }

  async handIn(): Promise<void> {
    const { connection, people, questions } = this
    // The box takes a moment to go.
    if (!questions.isOpen) return
    const question = questions.current
    questions.closeDone()
    this.events.emit('handedIn')
    await connection.messages.deliverReply('自由题', String(question?.id), connection.me.id)
    await people.stars.book(RewardKind.freestyle)
  }

  release(): void {
    clearInterval(this.loading)
    this.ide?.release()
  }
}
