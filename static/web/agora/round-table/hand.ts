import type { AgoraClass } from '../agora-class'
import { sendResponseRAWMessage } from '../messages/replies'
import { sendMessage } from '../messages/sending'

/** The student wants to say something. Elsewhere than at the round table the teacher reads it too. */
export async function handsUp(agora: AgoraClass): Promise<void> {
  if (agora.isRound) agora.isHandsUp = true
  else void sendMessage(agora, '请求帮助')
  await sendResponseRAWMessage(agora, '发言', 'true', agora.me.id)
}

export async function handsDown(agora: AgoraClass): Promise<void> {
  agora.isHandsUp = false
  await sendResponseRAWMessage(agora, '发言', 'false', agora.me.id)
}
