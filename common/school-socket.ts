import { io, type ManagerOptions, type Socket, type SocketOptions } from 'socket.io-client'
import { relayed } from './relay'

/** Connects a page to a socket.io server of the school, through the relay where there is one. */
export function openSchoolSocket(
  address: string,
  options: Partial<ManagerOptions & SocketOptions> = {},
): Socket {
  const { origin, pathname } = new URL(relayed(address), location.href)
  return io(origin, { path: pathname, transports: ['websocket', 'polling'], forceNew: true, ...options })
}
