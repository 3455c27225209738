import { ref } from 'vue'

type OneAtATime<Arguments extends unknown[]> = ((...args: Arguments) => Promise<void>) & {
  /** A call is at work; pages may draw it. */
  readonly busy: boolean
}

/** The function, passing over calls while an earlier one is at work: children press twice. */
export function oneAtATime<Arguments extends unknown[]>(
  run: (...args: Arguments) => Promise<unknown> | undefined,
): OneAtATime<Arguments> {
  const running = ref(false)
  const call = async (...args: Arguments) => {
    if (running.value) return
    running.value = true
    try {
      await run(...args)
    } finally {
      running.value = false
    }
  }
  return Object.defineProperty(call, 'busy', { get: () => running.value }) as OneAtATime<Arguments>
}
