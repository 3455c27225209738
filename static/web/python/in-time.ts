/** So many milliseconds a student waits for the service: a connection that has died has been tried anew by then. */
const limit = 15_000

/** What comes of it; nothing when it fails or takes too long. */
export function inTime<Result>(asked: Promise<Result>): Promise<Result | undefined> {
  const late = new Promise<undefined>(done => setTimeout(done, limit))
  return Promise.race([asked.catch(() => undefined), late])
}
