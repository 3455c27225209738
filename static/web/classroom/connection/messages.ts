import { reactive } from 'vue'
import { Emitter } from '#common/emitter'
import type { ClassLogin } from '#common/school/class-login'
import type { ConversationType } from '#common/school/messages'
import type { ImMessage, Messaging, MessagingLogin } from '#platform/messaging/messaging'
import { Messenger } from '#platform/messaging/messenger'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { askSignedIn } from '../../shell/entry/sign-in-again'
import { $Ajax } from '../../shell/server-api'
import { $msgBox } from '../../shell/services/message-box'
import { $tracker } from '../../shell/services/tracker'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import type { CustomMessageData } from './custom-message'

/** Somebody's conversation with the student, or a group's. */
export interface Conversation {
  to: string
  conversationType: ConversationType
}

type MessagesEvents = {
  /** It has come, or the student sends it. */
  message: [ImMessage]
  ready: [ready: boolean]
  /** The same student has signed in elsewhere. */
  kickedOut: []
}

const loginPause = 1000

/** The student's messages in class: signs in, sends, and tells of all that come and go. */
export class Messages extends Watched {
  readonly events = new Emitter<MessagesEvents>()
  tim: Messaging | null = null
  /** Messages can be sent. */
  ready = false
  private loginInfo: MessagingLogin | null = null
  private nextLogin: ReturnType<typeof setTimeout> | undefined

  constructor(readonly connection: { readonly inClass: boolean }) {
    super()
  }

  open(login: ClassLogin): void {
    const tim = new Messenger(classKeys.lastMessage, { newLogin: () => this.newLogin() })
    this.tim = tim
    this.loginInfo = loginOf(login)
    tim.on('SDK_READY', () => {
      this.setReady(true)
      log('info', TrackerEvent.IM_LOGIN, 0, 'im登录成功')
    })
    tim.on('SDK_NOT_READY', () => {
      this.setReady(false)
      log('info', TrackerEvent.IM_LOGOUT, 1, 'im下线')
      this.nextLogin = setTimeout(() => this.login(), loginPause)
    })
    tim.on('MESSAGE_RECEIVED', messages => {
      // Those of the administrator are for the log alone.
      for (const message of messages)
        if (message.from !== 'administrator') this.events.emit('message', message)
    })
    tim.on('KICKED_OUT', () => {
      clearTimeout(this.nextLogin)
      log('warn', TrackerEvent.IM_ON_KICKED_EVENT_CALL, 0, 'im被挤下线')
      this.events.emit('kickedOut')
    })
    tim.on('ERROR', ({ message }) => log('warn', TrackerEvent.IM_OTHER_ABNORMAL, 1, `im其它异常:${message}`))
    tim.on('NET_STATE_CHANGE', state =>
      log('warn', TrackerEvent.IM_NET_STATE_CHANGE, 1, `im网络状态变更:${state}`),
    )
    void this.login()
  }

  /** Outside class it does nothing. */
  async login(): Promise<void> {
    if (!this.tim || !this.loginInfo || !this.connection.inClass) return
    try {
      await this.tim.login(this.loginInfo)
    } catch (failure) {
      log('info', TrackerEvent.IM_LOGIN, 1, `im登录失败:${(failure as Error).message}`)
      $msgBox
        .alert({ title: '提示', msg: '登录失败，请重试' })
        .then(() => this.newLogin())
        .catch(() => {})
        .then(() => this.login())
    }
  }

  /** The last one may have run out. */
  private async newLogin(): Promise<MessagingLogin> {
    this.loginInfo = loginOf(await askSignedIn(() => $Ajax.GetQQImToken()))
    return this.loginInfo
  }

  /** Holds also when the line was lost a moment ago: what comes from here on is for the next page. */
  async logout(): Promise<void> {
    clearTimeout(this.nextLogin)
    await this.tim?.logout()
    this.setReady(false)
  }

  sendText(text: string, conversation: Conversation): Promise<void> {
    return this.send(tim => tim.createTextMessage({ ...conversation, payload: { text } }))
  }

  sendFile(file: File, conversation: Conversation): Promise<void> {
    return this.send(tim => {
      const onProgress = (fraction: number) => {
        message.progress = Math.ceil(fraction * 100)
      }
      const options = { ...conversation, payload: { file }, onProgress }
      const message: ImMessage = reactive(
        file.type.includes('image') ? tim.createImageMessage(options) : tim.createFileMessage(options),
      )
      return message
    })
  }

  /** For what no acknowledgement is awaited for, such as voice notes. */
  sendRecord(data: CustomMessageData, conversation: Conversation, description = ''): Promise<void> {
    const payload = { data: JSON.stringify(data), description, extension: '' }
    return this.send(tim => tim.createCustomMessage({ ...conversation, payload }))
  }

  /** A failure shows at the message itself. */
  async resend(message: ImMessage): Promise<void> {
    await this.tim?.sendMessage(message).catch(() => {})
  }

  /** Told of at once: the message stands in the chat, and shows how its sending goes. */
  private async send(create: (tim: Messaging) => ImMessage): Promise<void> {
    if (!this.tim) return
    const message = reactive(create(this.tim))
    this.events.emit('message', message)
    await this.resend(message)
  }

  private setReady(ready: boolean): void {
    this.ready = ready
    this.events.emit('ready', ready)
  }
}

function loginOf({ qim_id, qim_token }: ClassLogin): MessagingLogin {
  return { userID: qim_id, userSig: qim_token }
}

function log(level: 'info' | 'warn', event_id: string, code: number, message: string): void {
  $tracker[level]({ event_id, code, message, tags: [TrackerTag.classRecord, 'webim'] })
}
