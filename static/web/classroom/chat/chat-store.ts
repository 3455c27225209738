import { defineStore } from 'pinia'
import type { CustomMessageData } from '../connection/custom-message'
import type { ChatMessage, SoundChatMessage } from './chat-message'

/** A command or a report, for the list that tells the student in words what happens. */
export interface SystemMessage {
  key: string
  /** Milliseconds since 1970. */
  time: number
  data: CustomMessageData
}

const sequenceOf = ({ originalMsg, sequence }: ChatMessage) => originalMsg?.sequence ?? sequence

/** What has been said in the class. */
export const useChatStore = defineStore('webim', {
  state: () => ({
    /** Messages by conversation, oldest first. */
    messageListMap: {} as Record<string, ChatMessage[]>,
    /** Newest first. */
    systemMsgList: [] as SystemMessage[],
    /** Something has arrived while the chat was closed. */
    hasNewMessage: false,
  }),
  actions: {
    /** What has come by itself can stand in the history too; it is shown once. */
    ADD_MESSAGE_LIST({ msg, isUnshift = false }: { msg: ChatMessage; isUnshift?: boolean }) {
      this.messageListMap[msg.conversationID] ??= []
      const list = this.messageListMap[msg.conversationID]!
      const sequence = sequenceOf(msg)
      if (sequence !== undefined && list.some(other => sequenceOf(other) === sequence)) return
      if (isUnshift) list.unshift(msg)
      else list.push(msg)
    },
    SET_HAS_NEW_MESSAGE(hasNewMessage: boolean) {
      this.hasNewMessage = hasNewMessage
    },
    ADD_SYSTEM_MSG(message: SystemMessage) {
      this.systemMsgList.unshift(message)
    },
    /** Voice notes that nobody has heard yet. */
    GET_DEFAULT_AUDIO_MSGS(conversationID: string): SoundChatMessage[] {
      const list = this.messageListMap[conversationID] ?? []
      return list.filter(
        message => message.type === 'sound' && message.audioStatus === 'default',
      ) as SoundChatMessage[]
    },
  },
})
