import { AgoraSocketEvents as events, type MemberStatus } from '#common/school/second-class'
import {
  type AddedSlide,
  type BoardEntry,
  clearEntry,
  type HelpersHistory,
  type Point,
  type PptStroke,
  PptStrokeType,
  type TeacherCache,
  type TeacherHistory,
} from '#common/school/slide-board'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import type { Connection } from '../connection/connection'
import { noted } from '../connection/noted'
import type { DeviceCheck } from '../device-check/device-check'
import { OwnStrokes, type SlideLists } from './own-strokes'
import { entryOf, readEntries, readJson, renewed } from './read-strokes'

/** After so long without an answer the student's strokes leave all the same. */
const historyPatience = 5000
/** Strokes that follow each other so soon count as one. */
const strokePause = 300
const switchPause = 300
const returnPause = 1500
const retryPause = 5000

const pause = (time: number) => new Promise(done => setTimeout(done, time))

/** What is drawn on, while it stands on the page. */
export interface DrawingBoard {
  /** Ends what is being drawn or written. */
  finish(): void
  /** Shows the teacher's light at this point, or takes it away. */
  light(point?: Point): void
}

/** The lesson's slides, and what is drawn on them. Lists of strokes are replaced, never changed. */
export class Whiteboard extends Watched {
  isOpen = false
  /** The student draws along. */
  canDraw = false
  /** `extra`: the teacher has added it during the lesson. */
  slides: { src: string; extra?: boolean }[] = [{ src: '' }]
  /** Place of the open one. */
  slide = 0
  size = { width: 1000, height: 562 }
  /** The teacher's strokes on each slide. */
  teacherStrokes: BoardEntry[][] = []
  /** The student's strokes on the open slide, and those of the other helpers by their ids. */
  ownStrokes: BoardEntry[] = []
  helpersStrokes: Record<string, BoardEntry[]> = {}
  board: DrawingBoard | null = null
  private readonly own = new OwnStrokes()
  /** Run while strokes may still follow: the student's, the teacher's. */
  private ownTimer: ReturnType<typeof setTimeout> | undefined
  private teacherTimer: ReturnType<typeof setTimeout> | undefined
  /** Runs from the first question for earlier strokes on. */
  private historyTimer: ReturnType<typeof setTimeout> | undefined

  constructor(
    readonly connection: Connection,
    readonly deviceCheck: DeviceCheck,
  ) {
    super()
    const { socket } = connection
    socket.events.on('connect', () => this.connectionBack())
    socket.events.on('disconnect', () => this.own.lose())
    socket.events.on(events.TEACHER_JOIN, () => void this.removeAddedSlides())
    socket.events.on(events.PPT_CANVAS_UPDATE, stroke => this.teacherDraws(stroke))
    socket.events.on(events.SYNC_PPT_HISTORY, history => this.takeTeachers(history))
    socket.events.on(events.SYNC_HELPERS_HISTORY, history => this.takeHelpers(history))
    socket.events.on(events.HELPER_CANVAS_UPDATE, ({ id }) => id !== connection.me.id && this.askForStrokes())
    socket.events.on(events.PPT_HELPERS_STATUS, helper => this.helpersChanged(helper))
    socket.events.on(events.PPT_PAGE_CHANGED, slide => this.addSlide(slide))
  }

  /** Fetches the lesson's slides, as often as it takes. Without any there is one empty page. */
  async load(): Promise<void> {
    const { courseId } = this.connection.lesson
    if (!courseId || this.connection.hasLeft) return
    const reply = await noted('课件', $Ajax.GetCoursePPT({ params: { courseId } }))
    if (!reply) {
      await pause(retryPause)
      return this.load()
    }
    const added = this.slides.filter(({ extra }) => extra)
    if (reply.data?.length) this.slides = [...reply.data.map(({ url }) => ({ src: url })), ...added]
  }

  private askForTeachers(): void {
    this.connection.socket.send(events.SYNC_PPT_HISTORY, { id: this.connection.lesson.classId })
  }

  askForHelpers(): void {
    this.own.ask()
    this.connection.socket.tell(events.SYNC_HELPERS_HISTORY)
    this.historyTimer ??= setTimeout(() => {
      this.own.stopWaiting()
      this.send()
    }, historyPatience)
  }

  private askForStrokes(): void {
    this.askForTeachers()
    this.askForHelpers()
  }

  private get mayOpen(): boolean {
    return this.connection.inClass && !this.deviceCheck.isOpen
  }

  private show(): void {
    this.isOpen = true
    this.askForTeachers()
  }

  /** The teacher opens the slides. All boards have this size, so that a point is the same place on each. */
  open(width: unknown, height: unknown, slide: unknown): void {
    if (!this.mayOpen) return
    this.size = { width: Number(width) || 1000, height: Number(height) || 562 }
    this.openSlide(Number(slide) || 0)
    this.show()
  }

  close(): void {
    this.finish()
    this.isOpen = this.canDraw = false
  }

  /** Ends what is being drawn, and sends it while it still can be. */
  finish(): void {
    this.board?.finish()
    this.send()
  }

  /** The student may draw along. */
  invite(): void {
    if (!this.mayOpen) return
    this.show()
    this.canDraw = true
    this.askForHelpers()
  }

  /** The teacher turns to another slide. Which one comes with the strokes. */
  async turn(): Promise<void> {
    this.askForTeachers()
    await pause(switchPause)
    this.askForHelpers()
  }

  /** After a reload the slides are open again. */
  take({ current_ppt_page, is_in_ppt_mode, is_ppt_helpers }: MemberStatus = {}): void {
    if (is_in_ppt_mode) this.open(1000, 562, current_ppt_page)
    if (is_ppt_helpers) this.invite()
    this.askForHelpers()
  }

  /** What is being drawn belongs to the slide that was open until now. */
  private openSlide(slide: number): void {
    if (slide !== this.slide) {
      this.finish()
      this.slide = slide
      this.helpersStrokes = {}
    }
    this.ownStrokes = this.own.of(slide)
  }

  // The student's strokes

  private setOwn(entries: BoardEntry[]): void {
    this.own.change(this.slide, entries)
    this.ownStrokes = entries
    clearTimeout(this.ownTimer)
    this.ownTimer = setTimeout(() => this.send(), strokePause)
  }

  draw(entry: BoardEntry): void {
    this.setOwn([...this.own.of(this.slide), entry])
  }

  /** Takes the newest entry that can be seen back; that of a clearing brings back what it had taken away. */
  undo(): void {
    const entries = this.own.of(this.slide)
    if (entries.length) this.setOwn(entries.slice(0, Math.max(0, entries.findLastIndex(isSeen))))
  }

  /** The teacher undoes or clears for the student. */
  drawForStudent(deed: string | undefined): void {
    if (!this.isOpen) return
    if (deed === '1') this.undo()
    else if (deed === '2') this.draw(clearEntry)
  }

  private send(): void {
    clearTimeout(this.ownTimer)
    for (const [index, entries] of this.own.takeUnsent())
      this.connection.socket.tell(events.HELPER_CANVAS_UPDATE, { info: JSON.stringify(entries), index })
  }

  /** Both sides have drawn on meanwhile. */
  private connectionBack(): void {
    this.send()
    if (this.isOpen) this.askForStrokes()
  }

  // Those of the others

  private setTeachers(entries: BoardEntry[]): void {
    this.teacherStrokes = Object.assign([...this.teacherStrokes], { [this.slide]: entries })
  }

  /** The class server's list follows when the teacher's hand rests; until then these strokes stand for it. */
  private teacherDraws(stroke: PptStroke): void {
    if (!this.isOpen) return
    const before = this.teacherStrokes[this.slide] ?? []
    if (stroke.type === PptStrokeType.LASER) {
      const place = readJson(stroke.info ?? '') as Point | null
      if (place) this.board?.light(place)
    } else this.board?.light()
    if (stroke.type === PptStrokeType.HISTORY) {
      this.setTeachers(renewed(before, readEntries(stroke.history)))
      this.askForHelpers()
    }
    const entry = entryOf(stroke)
    if (entry) this.setTeachers([...before, entry])
    clearTimeout(this.teacherTimer)
    this.teacherTimer = setTimeout(() => {
      this.teacherTimer = undefined
      this.askForTeachers()
    }, strokePause)
  }

  private takeTeachers({ id, cache }: TeacherHistory): void {
    if (id !== this.connection.me.id) return
    const kept = typeof cache === 'string' ? (readJson(cache) as TeacherCache | null) : null
    const { slide, teacherStrokes: before } = this
    const history = (kept?.history ?? []).map((text, index) =>
      renewed(before[index] ?? [], readEntries(text)),
    )
    // The teacher is drawing just now: this list is older than what the student sees.
    if (this.teacherTimer !== undefined && before[slide]) history[slide] = before[slide]
    this.teacherStrokes = history
    if (kept) this.openSlide(Number(kept.current) || 0)
  }

  private takeHelpers({ id, role, page, cache }: HelpersHistory): void {
    const { me } = this.connection
    if (role !== 'student' || id !== me.id) return
    const lists = new Map(cache.map(helper => [helper.id, slideLists(helper.cache)]))
    this.own.answer(lists.get(me.id) ?? {})
    this.openSlide(Number(page) || 0)
    lists.delete(me.id)
    const before = this.helpersStrokes
    const helpers = [...lists].map(([helper, slides]) => [
      helper,
      renewed(before[helper] ?? [], slides[this.slide] ?? []),
    ])
    this.helpersStrokes = Object.fromEntries(helpers)
    this.send()
  }

  /** A helper has come or gone, perhaps the student. */
  private helpersChanged({ id, status }: { id: string; status: boolean }): void {
    if (id !== this.connection.me.id) this.askForHelpers()
    else if (!status) {
      this.board?.finish()
      this.canDraw = false
    }
  }

  /** The teacher adds a slide. A page that comes in gets the earlier ones, with their places: it may know them. */
  private addSlide({ id, src, index }: AddedSlide): void {
    if (!src || (id && id !== this.connection.me.id)) return
    const added = this.slides.filter(({ extra }) => extra)
    added[index ?? added.length] = { src, extra: true }
    this.slides = [...this.slides.filter(({ extra }) => !extra), ...added]
  }

  /** The teacher comes back, and with the teacher's client the lesson's own slides alone. */
  private async removeAddedSlides(): Promise<void> {
    await pause(returnPause)
    if (!this.slides.some(({ extra }) => extra)) return
    this.openSlide(0)
    this.slides = this.slides.filter(({ extra }) => !extra)
    await this.turn()
  }
}

/** A tap with the pen leaves no line, and an empty box no text. */
function isSeen(entry: BoardEntry): boolean {
  if (entry.method === 'drawLine') return entry.params.length > 0
  return entry.method !== 'fillText' || entry.params.val !== ''
}

function slideLists(cache: string | undefined): SlideLists {
  const slides = (readJson(cache ?? '') ?? {}) as Record<string, string>
  return Object.fromEntries(Object.entries(slides).map(([slide, list]) => [slide, readEntries(list)]))
}
