import { $vmessage } from '../../shell/services/toast'
import type { AgoraClass } from '../agora-class'

/** The payload of every reply; only its description is read. */
const payload = new TextEncoder().encode('this is not the point')

/** Answers a command: the teacher's client reads the description. */
export async function sendResponseRAWMessage(agora: AgoraClass, ...fields: string[]): Promise<void> {
  const { client } = agora.RTM
  const description = fields.join('||')
  const reply = { messageType: 'RAW', description, rawMessage: payload } as const
  if (!(await client?.sendMessage(reply, agora.teacher.id))) void $vmessage.error('发送指令失败')
}
