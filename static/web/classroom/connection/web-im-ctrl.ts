/*
 * Ties a messaging client to the class: its events set the ready state that the class controller
 * shares, and arriving messages go to the chat store or to the controller's handling of class
 * data. init registers the handlers and starts the login; a lost connection or a failed login
 * leads to another try while the class lasts. Text, files and custom data are built through one
 * private helper, then listed and sent; before init that helper does nothing.
 */
import { markRaw, reactive } from 'vue'
import { now } from '#common/clock'
import type { ClassLogin } from '#common/school/class-login'
import type { ConversationType } from '#common/school/messages'
import { palyAudio } from '#common/sounds'
import type { ImMessage, Messaging, MessagingLogin } from '#platform/messaging/messaging'
import { Messenger } from '#platform/messaging/messenger'
import { classKeys } from '../../class-window/class-keys'
import { closeAfterQuestion } from '../../class-window/close-question'
import newMessageSound from '../../class-window/sounds/message.mp3'
import { $EventBus } from '../../shell/services/event-bus'
import { $msgBox } from '../../shell/services/message-box'
import { $tracker } from '../../shell/services/tracker'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import { type CustomMessageData, customData, imMsg2ChatMessage } from '../chat/chat-message'
import { useChatStore } from '../chat/chat-store'
import type { ScratchController } from '../room/scratch-controller'

declare module '../../shell/services/event-bus' {
  interface ClassEvents {
    /** A message has joined this conversation's list. */
    'webim:newMsg': [conversationID: string]
  }
}

const loginPause = 1000

/** The student's messages in class: signs in, sends, and hands what arrives to the chat or to the class flow. */
export class WebImCtrl {
  tim: Messaging | null = null
  sdkStatus: 'NOT_READY' | 'READY' = 'NOT_READY'
  private loginInfo: MessagingLogin | null = null

  constructor(readonly scratchController: ScratchController) {}

  init({ qim_id, qim_token }: ClassLogin): void {
    // markRaw keeps Vue from wrapping the messenger in a reactive proxy, should this controller be
    // held in reactive state.
    const tim = markRaw(new Messenger(classKeys.lastMessage))
    this.tim = tim
    this.loginInfo = { userID: qim_id, userSig: qim_token }
    tim.on('SDK_READY', () => {
      this.setReady(true)
      log('info', TrackerEvent.IM_LOGIN, 0, 'im登录成功')
    })
    tim.on('SDK_NOT_READY', () => {
      this.setReady(false)
      log('info', TrackerEvent.IM_LOGOUT, 1, 'im下线')
      // The wait keeps a connection that drops repeatedly from causing logins without pause. The
      // class may end meanwhile; login checks that itself, so the timer need not be cleared.
      setTimeout(() => this.login(), loginPause)
    })
    tim.on('MESSAGE_RECEIVED', messages => {
      // Those of the administrator are for the log alone.
      for (const message of messages) if (message.from !== 'administrator') this.addMsg2list(message)
    })
    tim.on('KICKED_OUT', () => this.kickedOut())
    tim.on('ERROR', ({ message }) => log('warn', TrackerEvent.IM_OTHER_ABNORMAL, 1, `im其它异常:${message}`))
    tim.on('NET_STATE_CHANGE', state =>
      log('warn', TrackerEvent.IM_NET_STATE_CHANGE, 1, `im网络状态变更:${state}`),
    )
    // Comes after the handlers are registered, so that the first SDK_READY finds its listener.
    void this.login()
  }

  /** Outside class it does nothing. */
  async login(): Promise<void> {
    if (!this.tim || !this.loginInfo || !this.scratchController.inClass) return
    try {
      // Success changes no state here: the SDK_READY handler does that.
      await this.tim.login(this.loginInfo)
    } catch (failure) {
      log('info', TrackerEvent.IM_LOGIN, 1, `im登录失败:${(failure as Error).message}`)
      // Not awaited: login returns while the alert still stands. Once it resolves a fresh attempt
      // starts, which ends quietly if the class is over.
      $msgBox.alert({ title: '提示', msg: '登录失败，请重试' }).then(() => this.login())
    }
  }

  /**
   * Without a messenger only the ready state is reset.
   */
  async logout(): Promise<void> {
    await this.tim?.logout()
    this.setReady(false)
  }

  /** The message stands in the chat at once, and shows how its sending goes. */
  sendMessage(message: ImMessage): Promise<void> {
    this.addMsg2list(message)
    return this.resendMessage(message)
  }

  /** A failure shows at the message itself. */
  async resendMessage(message: ImMessage): Promise<void> {
    await this.tim?.sendMessage(message).catch(() => {})
  }

  sendTextMessage(text: string, to: string): Promise<void> {
    return this.send(to, (tim, head) => tim.createTextMessage({ ...head, payload: { text } }))
  }

  sendImageOrFileMessage(file: File, to: string): Promise<void> {
    return this.send(to, (tim, head) => {
      const onProgress = (fraction: number) => {
        // Must not run before the constant below is assigned. It writes through the reactive
        // proxy, so a view of the message follows. Rounded up: 0.371 becomes 38.
        message.progress = Math.ceil(fraction * 100)
      }
      const options = { ...head, payload: { file }, onProgress }
      const message: ImMessage = reactive(
        file.type.includes('image') ? tim.createImageMessage(options) : tim.createFileMessage(options),
      )
      return message
    })
  }

  /** For what no acknowledgement is awaited for, such as voice notes. */
  sendCustomMessage(data: CustomMessageData, to: string, description = ''): Promise<void> {
    const payload = { data: JSON.stringify(data), description, extension: '' }
    return this.send(to, (tim, head) => tim.createCustomMessage({ ...head, payload }))
  }

  private async send(
    to: string,
    create: (tim: Messaging, head: { to: string; conversationType: ConversationType }) => ImMessage,
  ): Promise<void> {
    // The room's own group is the one address treated as a group; any other receiver is written to
    // as a single person.
    const conversationType = to === this.scratchController.roomStatus.groupId ? 'GROUP' : 'C2C'
    // The same reactive object is listed and sent, so changes made through it reach the view. An
    // image or file message is reactive already, and reactive() then returns that very proxy.
    if (this.tim) await this.sendMessage(reactive(create(this.tim, { to, conversationType })))
  }

  /**
   * Takes sent and received messages alike. Custom data from anyone but the receiver or the
   * student is ignored. The receiver's data are passed on with their age in seconds: stamped 100
   * and handled at 103500 ms, they are 3.5 seconds old.
   */
  addMsg2list(message: ImMessage): void {
    const { user, webim, receiver, imVisible } = this.scratchController
    const chat = imMsg2ChatMessage(message, `u-${user.id}`)
    const data = customData(message)
    const store = useChatStore()
    // Whatever converts to a chat message never reaches the branches for class data. Own messages,
    // and those that come while the chat is visible, raise neither the mark nor the sound.
    if (chat) {
      store.ADD_MESSAGE_LIST({ msg: chat })
      $EventBus.emit('webim:newMsg', message.conversationID)
      if (imVisible || chat.isMy) return
      store.SET_HAS_NEW_MESSAGE(true)
      palyAudio(newMessageSound).catch(() => {})
      // Anybody in the class can write; only the teacher commands.
    } else if (data && message.from === receiver?.id) webim?.receive(data, now() / 1000 - message.time)
    else if (data && message.from === `u-${user.id}`) webim?.addSystemMsg(data)
  }

  /**
   * Changes the state here, on the controller and in the signalling together, so that the three
   * agree.
   */
  private setReady(ready: boolean): void {
    this.sdkStatus = ready ? 'READY' : 'NOT_READY'
    this.scratchController.imStatus = ready
    void this.scratchController.signallingMsg.changeImStatus(ready ? 'Login' : 'Logout')
  }

  private async kickedOut(): Promise<void> {
    log('warn', TrackerEvent.IM_ON_KICKED_EVENT_CALL, 0, 'im被挤下线')
    // Leaving comes before the alert, so it does not wait for the student to confirm.
    await this.scratchController.logout()
    await $msgBox.alert({ title: '提示', msg: '账号在其他地方登录，请关闭页面' })
    const { ideGui } = this.scratchController
    if (globalThis.tavomiDesktop && ideGui) await closeAfterQuestion(ideGui)
  }
}

function log(level: 'info' | 'warn', event_id: string, code: number, message: string): void {
  $tracker[level]({ event_id, code, message, tags: [TrackerTag.classRecord, 'webim'] })
}
