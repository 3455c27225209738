import type { Socket } from 'socket.io-client'
import { markRaw } from 'vue'
import { parseTime } from '#common/clock'
import { deployment } from '#common/deployment'
import { classSocketPath } from '#common/school/class-socket'
import {
  type AgoraSocketEvent,
  AgoraSocketEvents,
  type AgoraSocketMessage,
  type SecondClassEntry,
  secondClassType,
} from '#common/school/second-class'
import { openSchoolSocket } from '#common/school-socket'
import { useRootStore } from '../shell/stores/root'
import { WebConfig } from '../shell/web-config'
import type { AgoraClass } from './agora-class'

const refusalPause = 5000

/** What the class server tells, by event. */
export type SocketHandlers = Partial<
  Record<AgoraSocketEvent | 'connect' | 'disconnect', (agora: AgoraClass, payload: never) => unknown>
>

/** Opens the page's connection to the class server. It comes back by itself after every loss. */
export function initSocket(agora: AgoraClass, handlers: SocketHandlers): void {
  const { classOrigin, testClassOrigin } = deployment()
  const socket = openSchoolSocket(
    (WebConfig.usesTestService ? testClassOrigin : classOrigin) + classSocketPath,
    {
      query: { type: secondClassType },
      auth: answer => answer({ token: useRootStore().token } satisfies SecondClassEntry),
    },
  )
  agora.socket = markRaw(socket) as Socket
  socket.on('connect', () => joinClass(agora))
  for (const [event, handle] of Object.entries(handlers))
    socket.on(event, payload => void handle(agora, payload as never))
  socket.on('connect_error', () => {
    // Refused, as with a login that has ended; the student may have signed in again.
    if (!socket.active) setTimeout(() => agora.socket?.connect(), refusalPause)
  })
  agora.endings.push(() => {
    agora.socket = null
    socket.close()
  })
}

/** Tells the class server something; after the class's end nothing leaves any more. */
export function emitSocketActions(agora: AgoraClass, event: AgoraSocketEvent, data: object): void {
  if (agora.is_over) return
  const message: AgoraSocketMessage = { id: agora.me.id, role: 'student', data }
  agora.socket?.emit(event, message)
}

/** What comes again anyway is not kept for the next connection. */
export function emitWhileConnected(agora: AgoraClass, event: AgoraSocketEvent, data: object): void {
  if (agora.socket?.connected) emitSocketActions(agora, event, data)
}

/** Each connection begins with it, the first one and every later one. */
function joinClass(agora: AgoraClass): void {
  const { course_info, start_time, students, teacher } = agora
  const { phone, name, id, shareId, avatar } = teacher
  emitSocketActions(agora, AgoraSocketEvents.STU_JOIN, {
    time: Math.floor(parseTime(start_time) / 1000),
    teacher: { phone, name, id, shareId, avatar },
    class_name: course_info.others,
    class_id: course_info.class_id,
    class_type: course_info.type,
    students,
  })
}
