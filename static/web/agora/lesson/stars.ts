import { AgoraSocketEvents, type ClassStatusCache } from '#common/school/second-class'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions } from '../class-socket'

const reportPause = 500
const grantPause = 1500

const pause = () => new Promise(done => setTimeout(done, grantPause))

function setStars(agora: AgoraClass, count: number): void {
  if (count === agora.me.star) return
  agora.me.star = count
  miyouStarAmountChanged(agora)
}

export function addStar(agora: AgoraClass): void {
  setStars(agora, agora.me.star + 1)
}

/** The new count leaves when it has stood still. */
export function miyouStarAmountChanged(agora: AgoraClass): void {
  clearTimeout(agora.star_timer)
  agora.star_timer = setTimeout(() => {
    const { course_info, has_testing_devices, me, students } = agora
    // Before the device test the page does not know what the student had: a smaller count would be kept.
    if (!has_testing_devices) return
    const own = students.find(({ id }) => id === me.id)
    if (own) own.star = me.star
    const report = { class_id: course_info.class_id, count: me.star }
    emitSocketActions(agora, AgoraSocketEvents.STU_RECEIVED_REWARDS, report)
  }, reportPause)
}

/** @param ids members, with commas between them */
export async function thankUMyTeacher(agora: AgoraClass, ids = '', amount = '1'): Promise<void> {
  agora.miyou_star_received_list = []
  await pause()
  const members = ids.split(',')
  agora.miyou_star_received_list.push(...members)
  const granted = agora.students.filter(({ id }) => members.includes(id))
  const stars = Number(amount) || 0
  for (const student of granted) student.star += stars
  if (granted.some(({ id }) => id === agora.me.id)) setStars(agora, agora.me.star + stars)
  await pause()
  agora.miyou_star_received_list = []
}

/** Takes over what the class server knows. */
export function restoreStars(agora: AgoraClass, cache: ClassStatusCache): void {
  for (const student of agora.students) student.star = cache[student.id]?.star ?? student.star
  const known = cache[agora.me.id]?.star ?? 0
  // What came since the page was loaded comes on top of it.
  const count = agora.knows_stars ? Math.max(known, agora.me.star) : known + agora.me.star
  agora.knows_stars = true
  setStars(agora, count)
}
