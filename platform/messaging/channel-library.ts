/** A message as it travels: the teacher's side knows it by these names. Bytes of a raw one are read as one character each. */
export type ChannelMessage =
  | { messageType?: 'TEXT'; text: string }
  | { messageType: 'RAW'; description: string; rawMessage: Uint8Array }
  | MediaMessage

/** A file that lies with the service, by its id. Known by these names, too. */
export interface MediaMessage {
  messageType: 'FILE' | 'IMAGE'
  mediaId: string
  fileName: string
  size: number
  description: string
}

export interface TransferOptions {
  cancelSignal?: AbortSignal | undefined
  /** In bytes. */
  onOperationProgress?: ((progress: { currentSize: number; totalSize: number }) => void) | undefined
}

type MessageListener = (message: ChannelMessage, sender: string) => void

/** Everybody who has entered it gets what is sent to it. */
export interface MessageChannel {
  join(): Promise<void>
  leave(): Promise<void>
  /** @param id names the message: sent again under it, also by the next page, it counts once */
  sendMessage(message: ChannelMessage, id?: string): Promise<void>
  on(event: 'ChannelMessage', listener: MessageListener): void
  on(event: 'MemberJoined' | 'MemberLeft', listener: (member: string) => void): void
}

/** Messages between two persons and in channels. A vendor's library can stand behind the same calls. */
export interface ChannelMessaging {
  login(login: { uid: string; token: string }): Promise<void>
  logout(): Promise<void>
  createChannel(name: string): MessageChannel
  on(event: 'MessageFromPeer', listener: MessageListener): void
  on(event: 'ConnectionStateChanged', listener: (state: string) => void): void
  /** The same person has signed in on another page. */
  on(event: 'KickedOut', listener: () => void): void
  /** @param id as in a channel */
  sendMessageToPeer(message: ChannelMessage, peer: string, id?: string): Promise<void>
  /** Who of these people is signed in. */
  queryPeersOnlineStatus(people: string[]): Promise<Record<string, boolean>>
  /** Uploads a file and answers the message that tells of it. */
  createMediaMessageByUploading(
    file: Blob,
    message: Pick<MediaMessage, 'messageType' | 'fileName' | 'description'>,
    options?: TransferOptions,
  ): Promise<MediaMessage>
  downloadMedia(mediaId: string, options?: TransferOptions): Promise<Blob>
}
