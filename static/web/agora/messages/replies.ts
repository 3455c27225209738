import { $vmessage } from '../../shell/services/toast'
import type { AgoraClass } from '../agora-class'

/** The payload of every reply; only its description is read. */
const payload = new TextEncoder().encode('this is not the point')

const replyOf = (fields: string[]) =>
  ({ messageType: 'RAW', description: fields.join('||'), rawMessage: payload }) as const

/** Answers a command: the teacher's client reads the description, and wants the fields spelled so. */
export async function sendResponseRAWMessage(agora: AgoraClass, ...fields: string[]): Promise<void> {
  const sent = await agora.RTM.client?.sendMessage(replyOf(fields), agora.teacher.id)
  if (!sent) void $vmessage.error('发送指令失败')
}

/** The same for what the teacher's client books: without a connection it leaves with the next one. */
export async function deliverReply(agora: AgoraClass, ...fields: string[]): Promise<void> {
  await agora.RTM.client?.deliver(replyOf(fields), agora.teacher.id)
}
