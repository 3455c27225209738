import type { MediaKind, RoomEntry } from '#common/school/media-room'
import { ChannelMessenger } from '#platform/messaging/channel-messenger'
import { MediaRoom } from '#platform/rtc/room'

/** What a test does as this person, and what the person has of the others. */
export interface PersonPage {
  /** Sends camera and microphone from here on, and receives everybody. */
  enter(entry: RoomEntry): Promise<void>
  /** What somebody sends, as this person knows it. */
  sendsOf(person: string): MediaKind[]
  /** Signs in to the messages and enters a channel. Whoever is here can be several persons. */
  listen(login: { uid: string; token: string }, channel: string): Promise<void>
  /** What has been written in the channel. */
  texts: string[]
  /** Signs in to the messages and sends a file. */
  sendFile(
    login: { uid: string; token: string },
    to: string,
    fileName: string,
    content: string,
  ): Promise<void>
}

const room = new MediaRoom()
const messages = new ChannelMessenger()

room.on('sends', person => room.receive(person, ['audio', 'video']))
room.on('received', person => {
  for (const kind of ['audio', 'video'] as const) {
    const id = `${kind}-${person}`
    const element = (document.getElementById(id) ?? document.createElement(kind)) as HTMLMediaElement
    element.id = id
    element.autoplay = true
    element.muted = kind === 'video'
    const track = room.track(person, kind)
    element.srcObject = track ? new MediaStream([track]) : null
    document.body.append(element)
  }
})

const page: PersonPage = {
  async enter(entry) {
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: true,
      video: { width: 320, height: 240 },
    })
    room.send(stream.getTracks())
    await room.enter(entry)
  },
  sendsOf: person => room.sendsOf(person),
  texts: [],
  async listen(login, name) {
    const messages = new ChannelMessenger()
    const channel = messages.createChannel(name)
    channel.on('ChannelMessage', message => 'text' in message && page.texts.push(message.text))
    await messages.login(login)
    await channel.join()
  },
  async sendFile(login, to, fileName, content) {
    await messages.login(login)
    const head = { messageType: 'FILE', fileName, description: '发送文件' } as const
    await messages.sendMessageToPeer(
      await messages.createMediaMessageByUploading(new Blob([content]), head),
      to,
    )
  },
}
Object.assign(globalThis, { person: page })
