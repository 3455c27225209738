import { Emitter } from '#common/emitter'
import type { AgoraLogin } from '#common/school/class-login'
import type { ChannelMessage } from '#platform/messaging/channel-library'
import { ChannelMessenger } from '#platform/messaging/channel-messenger'
import { classKeys } from '../../class-window/class-keys'
import { askSignedIn } from '../../shell/entry/sign-in-again'
import { $Ajax } from '../../shell/server-api'
import { $vmessage } from '../../shell/services/toast'
import type { Connection } from './connection'
import { RtmChannelClient } from './rtm-channel-client'

type MessagesEvents = {
  /** `isGroup`: it came through the class's channel. */
  message: [message: ChannelMessage, sender: string, isGroup: boolean]
  /** Somebody has come into the channel, or gone. */
  members: []
  /** The student has come into class on another page. */
  kickedOut: []
}

/** The payload of every reply; only its description is read. */
const payload = new TextEncoder().encode('this is not the point')

const replyOf = (fields: string[]) =>
  ({ messageType: 'RAW', description: fields.join('||'), rawMessage: payload }) as const

/** The student's messages in class. */
export class Messages {
  readonly events = new Emitter<MessagesEvents>()
  client: RtmChannelClient | undefined

  constructor(readonly connection: Connection) {}

  /** Signs in and enters the class's channel. */
  async open({ rtm_token, channel_name }: AgoraLogin): Promise<void> {
    const { lesson, me } = this.connection
    const messenger = new ChannelMessenger(classKeys.lastMessage, {
      async newLogin() {
        const login = await askSignedIn(() => $Ajax.LoginAgora({ class_id: lesson.classId }))
        return { userID: me.id, userSig: login.rtm_token }
      },
      // No command of the teacher would come.
      fromTheFirst: true,
    })
    const client = new RtmChannelClient(messenger, me.id, rtm_token, channel_name)
    this.client = client
    client.client.on('MessageFromPeer', (message, sender) =>
      this.events.emit('message', message, sender, false),
    )
    client.client.on('KickedOut', () => this.events.emit('kickedOut'))
    client.channel.on('ChannelMessage', (message, sender) =>
      this.events.emit('message', message, sender, true),
    )
    for (const event of ['MemberJoined', 'MemberLeft'] as const)
      client.channel.on(event, () => this.events.emit('members'))
    await client.login()
    await client.joinChannel()
  }

  /** Answers a command: the teacher's client reads the description, and wants the fields spelled so. */
  async reply(...fields: string[]): Promise<void> {
    const sent = await this.client?.sendMessage(replyOf(fields), this.connection.teacher.id)
    if (!sent) void $vmessage.error('发送指令失败')
  }

  /** The same for what the teacher's client books: without a connection it leaves with the next one. */
  async deliverReply(...fields: string[]): Promise<void> {
    await this.client?.deliver(replyOf(fields), this.connection.teacher.id)
  }
}
