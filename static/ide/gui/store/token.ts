/*
 * Keeps one string in the store, empty until a `setToken` action brings another in its place.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

export const setToken = action('scratch-gui/token/SET_TOKEN', (token: string) => ({ token }))

export function token(state = '', action: UnknownAction): string {
  return setToken.match(action) ? action.payload.token : state
}
