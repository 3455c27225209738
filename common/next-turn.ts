/** Lets the page do what is due. In a window that nobody sees, a timer would take a second or more. */
export function nextTurn(): Promise<void> {
  const { port1, port2 } = new MessageChannel()
  return new Promise(done => {
    port1.onmessage = () => {
      port1.close()
      done()
    }
    port2.postMessage(null)
  })
}

/** The next turn, and before a frame that is due: what everybody waits for comes first. */
export const urgentTurn = (): Promise<void> =>
  // Tablets have none.
  globalThis.scheduler?.postTask(() => {}, { priority: 'user-blocking' }) ?? nextTurn()
