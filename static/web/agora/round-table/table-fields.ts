import { markRaw } from 'vue'
import type { RemoteAudioTrack, RemoteVideoTrack } from '#platform/rtc/track-library'
import type { PublishedMedia } from '../agora-class'
import type RoundTable from './RoundTable.vue'

/** What a classmate sends, and what of it is received. */
export interface Classmate {
  /** At most one entry of each kind. */
  service: PublishedMedia[]
  audio: RemoteAudioTrack | null
  video: RemoteVideoTrack | null
  /** The teacher has taken the classmate's voice away. */
  muted: boolean
}

/** What the page knows of the round table. */
export interface TableFields {
  /** The student sits there. */
  isRound: boolean
  join_round_table_pop: boolean
  /** Ids of everybody who has a place there. */
  round_table_list: string[]
  /** Who gets the middle when the student sits down; the teacher without one. */
  round_main_screen_id: string
  /** When somebody has come or gone, in milliseconds: the seats are laid anew. */
  onlineTimeStamp: number
  isHandsUp: boolean
  /** By id. */
  classmates: Record<string, Classmate>
  round_timer: ReturnType<typeof setTimeout> | undefined
  polling_timer: ReturnType<typeof setInterval> | undefined
}

export function newTableFields(): TableFields {
  return {
    isRound: false,
    join_round_table_pop: false,
    round_table_list: [],
    round_main_screen_id: '',
    onlineTimeStamp: 0,
    isHandsUp: false,
    classmates: markRaw({}),
    round_timer: undefined,
    polling_timer: undefined,
  }
}

export interface TableWidgets {
  round?: InstanceType<typeof RoundTable>
}
