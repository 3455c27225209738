import type { BrowserProcess } from './browser-process'

/** After so long the student has been asked something, or the driver hangs. */
const patience = 5000

/**
 * Captures the screen for a moment, in a small minimised window on a page of ours. Fails when there is no screen.
 * @param address any page with a text of its own: the browser's page about a failure may capture nothing
 */
export async function captureScreen({ browser, options }: BrowserProcess, address: string): Promise<void> {
  if (options.headless) throw new Error('There is no screen')
  const session = await browser.target().createCDPSession()
  const { targetId } = await session.send('Target.createTarget', {
    url: address,
    newWindow: true,
    windowState: 'minimized',
    background: true,
  })
  const target = await browser.waitForTarget(candidate => candidate.url() === address)
  try {
    const page = await target.createCDPSession()
    const { exceptionDetails } = await page.send(
      'Runtime.evaluate',
      {
        expression: `navigator.mediaDevices.getDisplayMedia({ video: true })
          .then(stream => stream.getTracks().forEach(track => track.stop()))`,
        awaitPromise: true,
        userGesture: true,
      },
      { timeout: patience },
    )
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
  } finally {
    await session.send('Target.closeTarget', { targetId })
    await session.detach()
  }
}
