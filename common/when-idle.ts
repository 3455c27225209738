/** Nobody waits for what is out of sight: what is in sight comes first. Tablets cannot tell when they are idle. */
export function whenIdle(work: () => void, latest = 100) {
  if ('requestIdleCallback' in globalThis) requestIdleCallback(work, { timeout: latest })
  else setTimeout(work, 30)
}
