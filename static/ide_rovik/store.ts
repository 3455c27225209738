/*
 * Keeps the robot's serial port and the generated program text in the IDE's Redux state. The
 * reducers answer to linkPort and setCodeString; robotGui reads the result once from a store,
 * while useRobotGui keeps a component up to date with it. Both cast the shared state to RobotGui
 * without a check.
 */
import type { Reducer, UnknownAction } from '@reduxjs/toolkit'
import { useSelector } from 'react-redux'
import { action } from '#ide/gui/store/action'
import type { IdeState, IdeStore } from '#ide/gui/store/store'
import { workspace as sharedWorkspace } from '#ide/gui/store/workspace'

export const noSketch = 'rovik code will show here ^-^'

export const linkPort = action('scratch-gui/linkPort/LINK_PORT', (port: string | null) => ({ port }))
export const setCodeString = action('WS_ROVIK_CODE', (rovikCode: string) => ({ rovikCode }))

/** What the robot IDE's screens share beyond those of all editors. */
export interface RobotGui {
  /** The chosen serial port; empty or null while there is none. */
  port: string | null
  workspace: { rovikCode: string }
}

export function port(state: string | null = '', action: UnknownAction): string | null {
  return linkPort.match(action) ? action.payload.port : state
}

/**
 * The placeholder comes before the spread, so it stays only while the shared reducer's result has
 * no rovikCode of its own.
 */
export const workspace: Reducer = (state, action) =>
  setCodeString.match(action)
    ? { ...state, ...action.payload }
    : { rovikCode: noSketch, ...sharedWorkspace(state, action) }

export const robotGui = (store: IdeStore) => store.getState().scratchGui as unknown as RobotGui

export function useRobotGui<Value>(select: (gui: RobotGui) => Value): Value {
  return useSelector((state: IdeState) => select(state.scratchGui as unknown as RobotGui))
}
