import type { BrowserProcess } from './browser-process'

/** Captures the screen for a moment, in a page that nobody sees. Fails when there is no screen. */
export async function captureScreen({ browser }: BrowserProcess, origin: string): Promise<void> {
  const session = await browser.target().createCDPSession()
  try {
    // Capturing needs a secure page; any small answer of our own server will do.
    const address = `${origin}/capture-screen`
    const { targetId } = await session.send('Target.createTarget', { url: address, hidden: true })
    const { sessionId } = await session.send('Target.attachToTarget', { targetId, flatten: true })
    const page = session.connection()?.session(sessionId)
    const { exceptionDetails } = await page!.send('Runtime.evaluate', {
      expression: `navigator.mediaDevices.getDisplayMedia({ video: true })
        .then(stream => stream.getTracks().forEach(track => track.stop()))`,
      awaitPromise: true,
      userGesture: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
  } finally {
    // The hidden page goes with the session.
    await session.detach()
  }
}
