const attempts = 4
const pause = 500

/** Nobody has answered in time: who waits is told so, instead of waiting for as long again. */
function isSilence(failure: unknown): boolean {
  const { code, name } = (failure ?? {}) as { code?: string; name?: string }
  return code === 'ECONNABORTED' || name === 'TimeoutError' || name === 'ResponseTimeoutError'
}

/** What the network or the service refuses now may go well a moment later. */
export async function retried<Value>(
  attempt: () => Promise<Value>,
  isFinal: (failure: unknown) => boolean = () => false,
): Promise<Value> {
  for (let left = attempts - 1; ; left--)
    try {
      return await attempt()
    } catch (failure) {
      if (!left || isSilence(failure) || isFinal(failure)) throw failure
      await new Promise(done => setTimeout(done, pause))
    }
}
