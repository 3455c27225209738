import { useSyncExternalStore } from 'react'
import type { RankingEntry } from '#ide/vm/runtime-events'
import { Observed } from '../session/observed'
import type { Readout } from './pointer-geometry'

export interface StageState {
  pointer: Readout
  /** The author has fixed the stage's size. */
  isSizeLocked: boolean
  /** What the program asks, which may be an empty text; null while it asks nothing. */
  question: string | null
  isListening: boolean
  /** How often it has asked and listened: each time has a box of its own. */
  questions: number
  speeches: number
  ranking: readonly RankingEntry[] | null
}

/** What the stage's screens show and no part of the shared state holds. It outlives the screens. */
export const stageState = new Observed<StageState>({
  pointer: [0, 0],
  isSizeLocked: false,
  question: null,
  isListening: false,
  questions: 0,
  speeches: 0,
  ranking: null,
})

export function useStageState<Value>(select: (state: StageState) => Value): Value {
  return useSyncExternalStore(stageState.subscribe, () => select(stageState.get()))
}
