/** What the sockets of a page and of the main process have in common. */
interface Connection {
  readonly readyState: number
  send(text: string): void
}

/**
 * One end of a conversation that goes on over the next connection when one is cut: nothing is lost, and nothing comes
 * twice. A bare number tells the other end how many messages have come.
 * The function takes nothing from outside but what it is given: it also runs in pages, as text.
 */
export function bridgeLine(hear: (message: string) => void) {
  /** What the other end may still lack, behind the messages that it has for certain. */
  const kept: string[] = []
  let delivered = 0
  let heard = 0
  /** Length of what has come since the other end was last told. It keeps so much. */
  let untold = 0
  let connection: Connection | undefined
  /** The other end has said where to go on. */
  let ready = false

  function send(text: string): void {
    // A page would complain in its console about each message that finds the connection cut.
    if (connection?.readyState === 1) connection.send(text)
  }
  function tellHeard(): void {
    untold = 0
    send(String(heard))
  }
  function hearCount(count: number): void {
    kept.splice(0, count - delivered)
    delivered = count
    if (ready) return
    ready = true
    for (const message of kept) send(message)
  }

  return {
    send(message: string): void {
      kept.push(message)
      if (ready) send(message)
    },
    /** Goes on over this connection, in place of the one before. Hands back what hears its texts. */
    connect(next: Connection): (text: string) => void {
      connection = next
      ready = false
      tellHeard()
      return text => {
        // What the one before still brings comes again.
        if (connection !== next) return
        if (/^\d/.test(text)) {
          hearCount(Number(text))
          return
        }
        heard++
        untold += text.length
        if (untold > 65_536) tellHeard()
        hear(text)
      }
    },
  }
}
