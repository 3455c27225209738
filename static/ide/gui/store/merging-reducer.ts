import type { Reducer, UnknownAction } from '@reduxjs/toolkit'

/** The state of a slice whose actions carry the fields that they replace. */
export function mergingReducer<State extends object>(
  start: State,
  actions: { type: string }[],
): Reducer<State> {
  const types = new Set(actions.map(({ type }) => type))
  return (state = start, action: UnknownAction) =>
    types.has(action.type) ? { ...state, ...(action.payload as Partial<State>) } : state
}
