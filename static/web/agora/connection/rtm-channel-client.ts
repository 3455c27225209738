import { inTurn } from '#common/in-turn'
import type {
  ChannelMessage,
  ChannelMessaging,
  MediaMessage,
  MessageChannel,
  TransferOptions,
} from '#platform/messaging/channel-library'
import { classKeys } from '../../class-window/class-keys'
import { noted } from './noted'

const repeatPause = 2000
const downloadTries = 3

/**
 * What is being delivered, oldest first: a page that is loaded anew before it has left sends it. Another page, perhaps of
 * the next lesson, may have added something.
 */
const unsent = () => classKeys.unsentMessages.read() ?? []

/** The page's way to messages and commands. What fails is noted in the console, and gives nothing. */
export class RtmChannelClient {
  /** The class's channel. */
  readonly channel: MessageChannel
  /** Of what is delivered, for each person, and for the channel. */
  private readonly turns = new Map<string | undefined, ReturnType<typeof inTurn>>()

  constructor(
    readonly client: ChannelMessaging,
    readonly uid: string,
    readonly token: string,
    channel: string,
  ) {
    this.channel = client.createChannel(channel)
    for (const kept of unsent()) void this.deliverKept(kept)
  }

  async login(): Promise<void> {
    await noted('登录失败', this.client.login({ uid: this.uid, token: this.token }))
  }

  async logout(): Promise<void> {
    await noted('登出失败', this.client.logout())
  }

  async joinChannel(): Promise<void> {
    await noted('加入频道失败', this.channel.join())
  }

  async leaveChannel(): Promise<void> {
    await noted('离开频道失败', this.channel.leave())
  }

  /** To one person, or without one to everybody in the channel. Answers whether the message has left. */
  async sendMessage(message: ChannelMessage, peer?: string, id?: string): Promise<boolean> {
    const sent = peer
      ? this.client.sendMessageToPeer(message, peer, id)
      : this.channel.sendMessage(message, id)
    return (
      (await noted(
        `发送信息给${peer ?? '频道'}失败`,
        sent.then(() => true),
      )) ?? false
    )
  }

  /**
   * As often as it takes: what the teacher's side counts must not get lost. Each receiver gets all in their order, and
   * waits for no other.
   */
  deliver(message: ChannelMessage, peer?: string): Promise<void> {
    // It may have arrived although no answer has come: the next page must not send another one.
    const kept = { message, peer, id: crypto.randomUUID() }
    classKeys.unsentMessages.write([...unsent(), kept])
    return this.deliverKept(kept)
  }

  private deliverKept(kept: ReturnType<typeof unsent>[number]): Promise<void> {
    const { message, peer, id } = kept
    const turn = this.turns.get(peer) ?? inTurn()
    this.turns.set(peer, turn)
    return turn(async () => {
      while (!(await this.sendMessage(message, peer, id)))
        await new Promise(done => setTimeout(done, repeatPause))
      const others = unsent().filter(each => each.id !== id)
      if (others.length) classKeys.unsentMessages.write(others)
      else classKeys.unsentMessages.forget()
    })
  }

  checkPeersOnlineStatus(people: string[]): Promise<Record<string, boolean> | undefined> {
    return noted('查询用户登录状态失败', this.client.queryPeersOnlineStatus(people))
  }

  createUploadMediaMessage(
    file: Blob,
    message: Pick<MediaMessage, 'messageType' | 'fileName' | 'description'>,
    options?: TransferOptions,
  ): Promise<MediaMessage | undefined> {
    const made = this.client.createMediaMessageByUploading(file, message, options)
    return noted('创建需上传文件的文件信息失败', made)
  }

  /** Nobody sends it again: for the teacher it has arrived. */
  async downloadMedia(mediaId: string, options?: TransferOptions): Promise<Blob | undefined> {
    for (let tries = 1; ; tries++) {
      const file = await noted('下载文件失败', this.client.downloadMedia(mediaId, options))
      if (file || tries === downloadTries) return file
      await new Promise(done => setTimeout(done, repeatPause))
    }
  }
}
