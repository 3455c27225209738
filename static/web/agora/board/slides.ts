import { markRaw } from 'vue'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import {
  type AddedSlide,
  type BoardEntry,
  clearEntry,
  type HelpersHistory,
  type PptStroke,
  PptStrokeType,
  type TeacherCache,
  type TeacherHistory,
} from '#common/school/slide-board'
import { $Ajax } from '../../shell/server-api'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions } from '../class-socket'
import { noted } from '../noted'
import { entryOf, readEntries, readJson, renewed } from './entries'
import type { SlideLists } from './own-strokes'

/** After so long without an answer the student's strokes leave all the same. */
const historyPatience = 5000
/** Strokes that follow each other so soon count as one. */
const strokePause = 300
const switchPause = 300
const returnPause = 1000
const retryPause = 5000

const pause = (time: number) => new Promise(done => setTimeout(done, time))

/** Fetches the lesson's slides, as often as it takes. Without any there is one empty page. */
export async function initCanvasList(agora: AgoraClass): Promise<void> {
  const { course_id: courseId } = agora.course_info
  if (!courseId || agora.has_left) return
  const reply = await noted('课件', $Ajax.GetCoursePPT({ params: { courseId } }))
  if (!reply) {
    await pause(retryPause)
    return initCanvasList(agora)
  }
  const added = agora.ppt_list.filter(({ extra }) => extra)
  if (reply.data?.length) agora.ppt_list = [...reply.data.map(({ url }) => ({ src: url })), ...added]
}

function fetchTeacherHistory(agora: AgoraClass): void {
  emitSocketActions(agora, events.SYNC_PPT_HISTORY, { id: agora.course_info.class_id })
}

export function fetchHelpersHistory(agora: AgoraClass): void {
  agora.own_strokes.ask()
  emitSocketActions(agora, events.SYNC_HELPERS_HISTORY, { class_id: agora.course_info.class_id })
  agora.history_timer ??= setTimeout(() => {
    agora.own_strokes.stopWaiting()
    sendOwnStrokes(agora)
  }, historyPatience)
}

function showBoard(agora: AgoraClass): void {
  agora.widgets.player?.pause()
  agora.is_ppt_class = true
  fetchTeacherHistory(agora)
}

const mayShow = ({ is_over, is_testing_devices }: AgoraClass) => !is_over && !is_testing_devices

/** The teacher opens the slides. All boards have this size, so that a point is the same place on each. */
export function joinPPTClass(agora: AgoraClass, width: unknown, height: unknown, slide: unknown): void {
  if (!mayShow(agora)) return
  agora.ppt_size = { width: Number(width) || 1000, height: Number(height) || 562 }
  openSlide(agora, Number(slide) || 0)
  showBoard(agora)
}

/** Ends what is being drawn, and sends it while it still can be. */
export function finishOwnStrokes(agora: AgoraClass): void {
  agora.widgets.slideCanvas?.finish()
  sendOwnStrokes(agora)
}

export function leavePPTClass(agora: AgoraClass): void {
  finishOwnStrokes(agora)
  agora.is_ppt_class = agora.could_draw = false
}

/** The student may draw along. */
export function inviteDrawTogetherPPT(agora: AgoraClass): void {
  if (!mayShow(agora)) return
  showBoard(agora)
  agora.could_draw = true
  fetchHelpersHistory(agora)
}

/** The teacher turns to another slide. Which one comes with the strokes. */
export async function switchPPT(agora: AgoraClass): Promise<void> {
  fetchTeacherHistory(agora)
  await pause(switchPause)
  fetchHelpersHistory(agora)
}

/** What is being drawn belongs to the slide that was open until now. */
function openSlide(agora: AgoraClass, slide: number): void {
  if (slide !== agora.current_ppt) {
    finishOwnStrokes(agora)
    agora.current_ppt = slide
    agora.helpers_history = markRaw({})
  }
  showOwnStrokes(agora)
}

function showOwnStrokes(agora: AgoraClass): void {
  agora.own_history = markRaw(agora.own_strokes.of(agora.current_ppt))
}

function setOwnStrokes(agora: AgoraClass, entries: BoardEntry[]): void {
  agora.own_strokes.change(agora.current_ppt, entries)
  showOwnStrokes(agora)
  clearTimeout(agora.own_timer)
  agora.own_timer = setTimeout(() => sendOwnStrokes(agora), strokePause)
}

export function addHistory(agora: AgoraClass, entry: BoardEntry): void {
  setOwnStrokes(agora, [...agora.own_strokes.of(agora.current_ppt), entry])
}

/** Takes the student's newest entry back; that of a clearing brings back what it had taken away. */
export function undoOwn(agora: AgoraClass): void {
  const entries = agora.own_strokes.of(agora.current_ppt)
  if (entries.length) setOwnStrokes(agora, entries.slice(0, -1))
}

/** The teacher undoes or clears for the student. */
export function controlCanvasByHost(agora: AgoraClass, deed: string | undefined): void {
  if (!agora.is_ppt_class) return
  if (deed === '1') undoOwn(agora)
  else if (deed === '2') addHistory(agora, clearEntry)
}

function sendOwnStrokes(agora: AgoraClass): void {
  clearTimeout(agora.own_timer)
  const { class_id } = agora.course_info
  for (const [index, entries] of agora.own_strokes.takeUnsent())
    emitSocketActions(agora, events.HELPER_CANVAS_UPDATE, { class_id, info: JSON.stringify(entries), index })
}

function setTeacherStrokes(agora: AgoraClass, entries: BoardEntry[]): void {
  const slides = [...agora.ppt_history]
  slides[agora.current_ppt] = entries
  agora.ppt_history = markRaw(slides)
}

/** The teacher draws. The class server's list follows when the hand rests; until then these strokes stand for it. */
export function updateCanvas(agora: AgoraClass, stroke: PptStroke): void {
  if (!agora.is_ppt_class) return
  const { slideCanvas } = agora.widgets
  const before = agora.ppt_history[agora.current_ppt] ?? []
  if (stroke.type === PptStrokeType.LASER) {
    const place = readJson(stroke.info ?? '') as { x: number; y: number } | null
    if (place) slideCanvas?.laser(place)
  } else slideCanvas?.clearSocketRemain()
  if (stroke.type === PptStrokeType.HISTORY) {
    setTeacherStrokes(agora, renewed(before, readEntries(stroke.history)))
    fetchHelpersHistory(agora)
  }
  const entry = entryOf(stroke)
  if (entry) setTeacherStrokes(agora, [...before, entry])
  clearTimeout(agora.teacher_timer)
  agora.teacher_timer = setTimeout(() => {
    agora.teacher_timer = undefined
    fetchTeacherHistory(agora)
  }, strokePause)
}

export function synchronizedPPTHistory(agora: AgoraClass, { id, cache }: TeacherHistory): void {
  if (id !== agora.me.id) return
  const kept = typeof cache === 'string' ? (readJson(cache) as TeacherCache | null) : null
  const before = agora.ppt_history
  const slide = agora.current_ppt
  const history = (kept?.history ?? []).map((text, index) => renewed(before[index] ?? [], readEntries(text)))
  // The teacher is drawing just now: this list is older than what the student sees.
  if (agora.teacher_timer !== undefined && before[slide]) history[slide] = before[slide]
  agora.ppt_history = markRaw(history)
  if (kept) openSlide(agora, Number(kept.current) || 0)
}

export function synchronizedHelpersHistory(
  agora: AgoraClass,
  { id, role, page, cache }: HelpersHistory,
): void {
  const { me, own_strokes } = agora
  if (role !== 'student' || id !== me.id) return
  const lists = new Map(cache.map(helper => [helper.id, slideLists(helper.cache)]))
  own_strokes.answer(lists.get(me.id) ?? {})
  openSlide(agora, Number(page) || 0)
  lists.delete(me.id)
  const before = agora.helpers_history
  const helpers = [...lists].map(([helper, slides]) => [
    helper,
    renewed(before[helper] ?? [], slides[agora.current_ppt] ?? []),
  ])
  agora.helpers_history = markRaw(Object.fromEntries(helpers))
  sendOwnStrokes(agora)
}

function slideLists(cache: string | undefined): SlideLists {
  const slides = (readJson(cache ?? '') ?? {}) as Record<string, string>
  return Object.fromEntries(Object.entries(slides).map(([slide, list]) => [slide, readEntries(list)]))
}

/** A helper has come or gone, perhaps the student. */
export function pptMembersChanged(agora: AgoraClass, { id, status }: { id: string; status: boolean }): void {
  if (id !== agora.me.id) fetchHelpersHistory(agora)
  else if (!status) {
    agora.widgets.slideCanvas?.finish()
    agora.could_draw = false
  }
}

export function studentsCanvasUpdate(agora: AgoraClass, { id }: { id: string }): void {
  if (id === agora.me.id) return
  fetchTeacherHistory(agora)
  fetchHelpersHistory(agora)
}

/** The teacher adds a slide. A page that comes in gets the earlier ones, with their places: it may know them. */
export function addNewPPTPage(agora: AgoraClass, { id, src, index }: AddedSlide): void {
  if (!src || (id && id !== agora.me.id)) return
  const added = agora.ppt_list.filter(({ extra }) => extra)
  added[index ?? added.length] = { src, extra: true }
  agora.ppt_list = [...agora.ppt_list.filter(({ extra }) => !extra), ...added]
}

/** The teacher comes back, and with the teacher's client the lesson's own slides alone. */
export async function removeTempPPT(agora: AgoraClass): Promise<void> {
  await pause(returnPause)
  if (!agora.ppt_list.some(({ extra }) => extra)) return
  openSlide(agora, 0)
  agora.ppt_list = agora.ppt_list.filter(({ extra }) => !extra)
  await switchPPT(agora)
}

export function connectionLost(agora: AgoraClass): void {
  agora.own_strokes.lose()
}

/** Both sides have drawn on meanwhile. */
export function connectionBack(agora: AgoraClass): void {
  sendOwnStrokes(agora)
  if (!agora.is_ppt_class) return
  fetchTeacherHistory(agora)
  fetchHelpersHistory(agora)
}
