import { createAction } from '@reduxjs/toolkit'

/**
 * An action creator whose arguments become named fields of the payload. With `throttle`, the store lets the first
 * and the last action of a burst through, one in so many milliseconds.
 */
export function action<Arguments extends unknown[], Fields>(
  type: string,
  fields: (...args: Arguments) => Fields,
  throttle?: number,
) {
  return createAction(type, (...args: Arguments) => ({ payload: fields(...args), meta: { throttle } }))
}
