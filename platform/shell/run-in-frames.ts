import type { PageSession } from './browser-control'

/** The browser holds all of these at their start, whichever we ask for; who is not asked for is never let go. */
const heldAtStart = ['iframe', 'worker', 'shared_worker', 'service_worker', 'worklet']

/** Frames of other sites have a process each: the page's own scripts do not reach them. */
export async function runInFrames(session: PageSession, source: string | undefined): Promise<void> {
  if (!source) return
  const script = { source }
  session.on('sessionattached', (frame: PageSession) => {
    // In their order; a frame that is gone again answers none of them.
    for (const sent of [
      frame.send('Page.enable'),
      frame.send('Page.addScriptToEvaluateOnNewDocument', script),
      frame.send('Runtime.runIfWaitingForDebugger'),
    ])
      sent.catch(() => {})
  })
  await Promise.all([
    session.send('Page.addScriptToEvaluateOnNewDocument', script),
    session.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: heldAtStart.map(type => ({ type })),
    }),
  ])
}
