import type { AgoraClass } from '../agora-class'

const pollingPause = 5000

/** Asks who of the class is there. Without an answer everybody stays as known. */
export async function checkPeersOnlineStatus(agora: AgoraClass): Promise<void> {
  const others = agora.students.filter(({ id }) => id !== agora.me.id)
  if (!agora.isRound || !others.length) return
  const online = await agora.RTM.client?.checkPeersOnlineStatus(others.map(({ id }) => id))
  if (!online) return
  for (const student of others) {
    const onlineStatus = online[student.id] ?? student.onlineStatus
    if (onlineStatus === student.onlineStatus) continue
    student.onlineStatus = onlineStatus
    agora.onlineTimeStamp = Date.now()
  }
}

/** Runs as long as the student sits at the round table. */
export function pollOnlineStatus(agora: AgoraClass): void {
  if (!agora.polling_timer) agora.endings.push(() => clearInterval(agora.polling_timer))
  clearInterval(agora.polling_timer)
  agora.polling_timer = setInterval(() => void checkPeersOnlineStatus(agora), pollingPause)
}
