import type { Middleware, UnknownAction } from '@reduxjs/toolkit'

/**
 * Lets through the first and the last action of a burst. Each type has a window of its own, or the many updates of
 * the monitors would swallow those of the sprite list.
 */
export const throttle: Middleware = () => next => {
  const windows = new Map<string, { last?: UnknownAction }>()

  function open(type: string, milliseconds: number) {
    windows.set(type, {})
    setTimeout(() => {
      const last = windows.get(type)?.last
      windows.delete(type)
      if (!last) return
      open(type, milliseconds)
      next(last)
    }, milliseconds)
  }

  return action => {
    const { type, meta } = action as UnknownAction & { meta?: { throttle?: number } }
    if (!meta?.throttle) return next(action)
    const running = windows.get(type)
    if (running) {
      running.last = action as UnknownAction
      return action
    }
    open(type, meta.throttle)
    return next(action)
  }
}
