import {
  type AgoraSocketEvent,
  AgoraSocketEvents as events,
  type MemberStatus,
} from '#common/school/second-class'
import { type BoardEntry, type PptStroke, PptStrokeType } from '#common/school/slide-board'
import type { ClassStatus } from './class-status'

const strokeTypes = {
  drawLine: PptStrokeType.LINE,
  mergeRound: PptStrokeType.ROUND,
  mergeRect: PptStrokeType.RECT,
  mergeArrow: PptStrokeType.ARROW,
  fillText: PptStrokeType.TEXT,
}

/** What tests do as the teacher of a class, and as classmates who have no page of their own. */
export class TeacherSide {
  constructor(
    readonly lesson: ClassStatus,
    /** Tells every student's page something. */
    readonly tell: (event: AgoraSocketEvent, data: object) => void,
  ) {}

  /** Tells the class server how somebody's place in the class is: at the table, in its middle, muted, helper. */
  set(member: string, status: MemberStatus): void {
    this.lesson.members[member] = { ...this.lesson.members[member], ...status }
  }

  draw(entry: Exclude<BoardEntry, { method: 'clear' }>): void {
    const { method, color, size, params } = entry
    this.#strokes.push(entry)
    const pieces = method === 'drawLine' ? params : method === 'fillText' ? [params] : [{ params }]
    for (const piece of pieces)
      this.#stroke({ type: strokeTypes[method], info: JSON.stringify({ color, size, ...piece }) })
  }

  undo(): void {
    this.#strokes.pop()
    this.#stroke({ type: PptStrokeType.UNDO })
  }

  /** Shows a place with the light. */
  point(x: number, y: number): void {
    this.#stroke({ type: PptStrokeType.LASER, info: JSON.stringify({ x, y }) })
  }

  /** The pages hear of it by a command. */
  openSlide(slide: number): void {
    const { members, slides } = this.lesson
    slides.current = slide
    for (const status of Object.values(members)) status.current_ppt_page = slide
  }

  /** Somebody may draw along, or no longer. */
  helps(member: string, status: boolean): void {
    this.set(member, { is_ppt_helpers: status })
    if (status) this.lesson.slides.helpers[member] ??= {}
    this.tell(events.PPT_HELPERS_STATUS, { id: member, status })
  }

  addSlide(src: string): void {
    this.lesson.slides.added.push(src)
    this.tell(events.PPT_PAGE_CHANGED, { src })
  }

  /** A classmate draws on the open slide. */
  drawAs(helper: string, entries: BoardEntry[]): void {
    const { current, helpers } = this.lesson.slides
    helpers[helper] = { ...helpers[helper], [current]: JSON.stringify(entries) }
    this.tell(events.HELPER_CANVAS_UPDATE, { id: helper })
  }

  /** What somebody has drawn on a slide, as everybody else gets it. */
  drawnBy(helper: string, slide: number): BoardEntry[] {
    return JSON.parse(this.lesson.slides.helpers[helper]?.[slide] ?? '[]')
  }

  get #strokes(): BoardEntry[] {
    const { current, teacher } = this.lesson.slides
    return (teacher[current] ??= [])
  }

  #stroke(stroke: PptStroke): void {
    this.tell(events.PPT_CANVAS_UPDATE, stroke)
  }
}
