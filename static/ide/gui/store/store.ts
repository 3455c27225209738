import { combineReducers, configureStore, type Reducer } from '@reduxjs/toolkit'
import { setAutoFreeze } from 'immer'
import { useSelector } from 'react-redux'
import type { IdeApi } from '../server/ide-api'
import { type Locales, locales } from './locales'
import type { GuiState } from './slices'
import { throttle } from './throttle'

// The state holds records that the VM goes on changing, so nothing may freeze, check or copy it.
setAutoFreeze(false)

// biome-ignore lint/suspicious/noExplicitAny: reducers of every kind of state
export type Reducers = Record<string, Reducer<any>>

export interface StoreStart {
  locales: Locales
  /** Start values of slices that differ from the slice's own. */
  scratchGui?: object
  /** What actions that ask the service use. */
  api: IdeApi
}

export function createIdeStore(slices: Reducers, { api, ...start }: StoreStart) {
  const asyncReducers: Reducers = {}
  const gui = combineReducers(slices)
  const rootReducer = () =>
    combineReducers({ locales, scratchGui: gui, ...asyncReducers }) as unknown as Reducer<IdeState>
  const preloadedState = {
    locales: start.locales,
    scratchGui: { ...gui(undefined, { type: 'start' }), ...start.scratchGui },
  } as unknown as IdeState
  const store = configureStore({
    reducer: rootReducer(),
    preloadedState,
    devTools: false,
    middleware: standard =>
      standard({
        thunk: { extraArgument: { api } },
        serializableCheck: false,
        immutableCheck: false,
        actionCreatorCheck: false,
      }).prepend(throttle),
  })
  return Object.assign(store, {
    asyncReducers,
    /** Adds the state of a part that is loaded later, under a name of its own. */
    injectReducer(name: string, reducer: Reducer) {
      asyncReducers[name] = reducer
      store.replaceReducer(rootReducer())
    },
  })
}

export interface IdeState {
  locales: Locales
  scratchGui: GuiState
}
export type IdeStore = ReturnType<typeof createIdeStore>

/** Reads the shared state in a component: `useGui(gui => gui.mode.isFullScreen)`. */
export function useGui<Value>(select: (gui: GuiState) => Value): Value {
  return useSelector((state: IdeState) => select(state.scratchGui))
}
