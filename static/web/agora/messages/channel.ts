/*
 * Connects the class to its messages and sorts what arrives. initRTM builds the client, hooks up
 * the listeners, then logs in and joins the channel; from then on both peer and channel messages
 * run through receive, which picks one handler for each.
 */
import type { ChannelMessage } from '#platform/messaging/channel-library'
import { ChannelMessenger } from '#platform/messaging/channel-messenger'
import { classKeys } from '../../class-window/class-keys'
import type { AgoraClass } from '../agora-class'
import { receivedCustomMessageFromChannel } from '../commands'
import { checkPeersOnlineStatus } from '../round-table/online'
import { receivedFile, receivedImage, receivedText } from './receiving'
import { RtmChannelClient } from './rtm-channel-client'

/** Signs in to the messages and enters the class's channel. */
export async function initRTM(agora: AgoraClass): Promise<void> {
  const { me, RTM } = agora
  const client = new RtmChannelClient(
    new ChannelMessenger(classKeys.lastMessage),
    me.id,
    RTM.token,
    RTM.channel,
  )
  RTM.client = client
  // Listeners are attached before login, so that a message delivered during login or joining finds
  // its handler.
  client.client.on('MessageFromPeer', (message, sender) => receive(agora, message, sender, false))
  client.channel.on('ChannelMessage', (message, sender) => receive(agora, message, sender, true))
  for (const event of ['MemberJoined', 'MemberLeft'] as const)
    client.channel.on(event, () => void checkPeersOnlineStatus(agora))
  await client.login()
  await client.joinChannel()
}

export function receive(agora: AgoraClass, message: ChannelMessage, sender: string, isGroup: boolean): void {
  // The order decides: a media message described as 语音 goes to the commands before it could count
  // as a file, but an image stays an image whatever its description.
  if ('text' in message) receivedText(agora, message, sender, isGroup)
  else if (message.messageType === 'IMAGE') void receivedImage(agora, message, sender, isGroup)
  else if (message.messageType === 'RAW' || message.description.includes('语音'))
    receivedCustomMessageFromChannel(agora, message, sender, isGroup)
  else void receivedFile(agora, message, sender, isGroup)
}
