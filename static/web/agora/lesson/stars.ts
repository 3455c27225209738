import { AgoraSocketEvents, type ClassStatusCache } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions } from '../class-socket'

const reportPause = 500
const grantPause = 1500

const pause = () => new Promise(done => setTimeout(done, grantPause))

function setStars(agora: AgoraClass, count: number): void {
  if (count === agora.me.star) return
  agora.me.star = count
  reportStars(agora)
}

/** They count from here on, also for a page that is loaded anew before they have come to the count. */
export function winStars(agora: AgoraClass, stars: number): void {
  agora.coming_stars += stars
  classKeys.stars.write(agora.me.star + agora.coming_stars)
}

export function addStar(agora: AgoraClass, stars = 1): void {
  agora.coming_stars = Math.max(0, agora.coming_stars - stars)
  setStars(agora, agora.me.star + stars)
}

/** The new count leaves when it has stood still. */
export function reportStars(agora: AgoraClass): void {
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
export async function receiveStars(agora: AgoraClass, ids = '', amount = '1'): Promise<void> {
  const members = ids.split(',')
  const granted = agora.students.filter(({ id }) => members.includes(id))
  const isGranted = granted.some(({ id }) => id === agora.me.id)
  const stars = Number(amount) || 0
  if (isGranted) winStars(agora, stars)
  agora.miyou_star_received_list = []
  await pause()
  agora.miyou_star_received_list.push(...members)
  for (const student of granted) student.star += stars
  if (isGranted) addStar(agora, stars)
  await pause()
  agora.miyou_star_received_list = []
}

/** Takes over what the class server knows. */
export function restoreStars(agora: AgoraClass, cache: ClassStatusCache): void {
  for (const student of agora.students) student.star = cache[student.id]?.star ?? student.star
  const known = cache[agora.me.id]?.star ?? 0
  // What came since the page was loaded comes on top of it.
  const since = agora.knows_stars ? 0 : agora.me.star - agora.kept_stars
  agora.knows_stars = true
  setStars(agora, Math.max(known + since, agora.me.star))
}
