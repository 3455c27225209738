import type { Runtime } from './runtime'

/** Whose data it is: the open work, and the student who plays it. */
interface CloudPage {
  projectInfo?: { projectId?: string | number }
  userInfo?: { user_id?: string | number }
  tracker?: { warn(record: object): void }
}

const page = globalThis as CloudPage

/** Spelled so by the cloud-data server. */
export interface CloudDataRequest {
  opt_type: string
  variable_type?: string
  variable_id?: string
  variable_version?: number
  project_id: string
  user_id: string
  opt_value_first?: string
  opt_value_second?: string
}

/** What every frame names; texts, which are empty as long as the page doesn't know. */
export function cloudIdentity(): Pick<CloudDataRequest, 'project_id' | 'user_id'> {
  return {
    project_id: String(page.projectInfo?.projectId ?? ''),
    user_id: String(page.userInfo?.user_id ?? ''),
  }
}

export function isIdentified(): boolean {
  const { project_id, user_id } = cloudIdentity()
  return project_id !== '' && user_id !== ''
}

/** Frames that the client sends by itself: nobody is told when they cannot go out. */
const ownFrames = ['disconnect', 'logout', 'connect', 'var_create']

export interface CloudDataReceiver {
  websocketConnected(): void
  received(message: string): void
}

/** The one connection to the cloud-data server, opened by the first frame that wants to go out. */
export class CloudSocketClient {
  websocket: WebSocket | undefined
  websocket_open = false

  constructor(
    readonly runtime: Runtime,
    readonly dataReceiver: CloudDataReceiver,
  ) {}

  initSocket(): void {
    if (this.websocket) console.log('WebSocket connecting!')
    else if ('WebSocket' in globalThis) {
      console.log('您的浏览器支持 WebSocket!')
      const host = this.runtime.getWebsocketHost()
      if (host) this.#open(new WebSocket(host))
      else console.log('websocket host exception: ')
    } else {
      console.log('您的浏览器不支持 WebSocket!')
      page.tracker?.warn({
        event_id: 'exception_websocket',
        tags: ['ide', 'exception'],
        code: 0,
        message: 'browser not support websocket',
        payload: {},
      })
    }
  }

  #open(socket: WebSocket): void {
    this.websocket = socket
    socket.onopen = () => {
      this.websocket_open = true
      this.#send('connect')
      this.dataReceiver.websocketConnected()
    }
    socket.onmessage = ({ data }) => this.dataReceiver.received(String(data))
    socket.onclose = () => {
      console.log('连接已关闭...')
      this.websocket_open = false
      this.websocket = undefined
    }
  }

  #send(opt_type: string): void {
    this.sentMessage(JSON.stringify({ opt_type, ...cloudIdentity() }))
  }

  /** The server decides what becomes of the connection. */
  resetConnect(): void {
    if (this.websocket) this.#send('disconnect')
  }

  sentMessage(frame: string): void {
    const { opt_type, project_id, user_id } = JSON.parse(frame) as CloudDataRequest
    if (!project_id || !user_id) {
      console.log('websocket need project_id && user_id', frame)
      if (!ownFrames.includes(opt_type)) this.runtime.emit('SHOW_TOAST', '还没保存项目，云变量&云列表不可用')
    } else if (this.websocket_open) this.websocket!.send(frame)
    else console.log('websocket exception')
  }
}
