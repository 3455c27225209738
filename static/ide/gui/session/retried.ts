const attempts = 4
const pause = 500

/** What the network or the service refuses now may go well a moment later. */
export async function retried<Value>(
  attempt: () => Promise<Value>,
  isFinal: (failure: unknown) => boolean = () => false,
): Promise<Value> {
  for (let left = attempts - 1; ; left--)
    try {
      return await attempt()
    } catch (failure) {
      if (!left || isFinal(failure)) throw failure
      await new Promise(done => setTimeout(done, pause))
    }
}
