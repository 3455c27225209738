import type { BrowserProcess } from './browser-process'

/** After so long the student has been asked something, or the driver hangs. */
const patience = 5000

/**
 * Captures the screen for a moment, in a small minimised window on a page of ours. Fails when there is no screen.
 * @param address any page with a text of its own: the browser's page about a failure may capture nothing
 */
export async function captureScreen(browser: BrowserProcess, address: string): Promise<void> {
  if (browser.options.headless) throw new Error('There is no screen')
  const { targetId } = await browser.control.send('Target.createTarget', {
    url: address,
    newWindow: true,
    windowState: 'minimized',
    background: true,
  })
  try {
    const page = await browser.sessionOf(targetId)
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
    await browser.control.send('Target.closeTarget', { targetId })
  }
}
