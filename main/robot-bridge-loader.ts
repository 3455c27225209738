/**
 * Runs in every top page of ours, as text, before the page's own code: offers the bridge of the robot hardware, which
 * only pages that drive the robot ask for.
 */
export function offerRobotBridge(): void {
  const page = globalThis as unknown as { arduino?: object; initSerialport: () => void }
  if (window.top !== window) return
  page.initSerialport = () => {
    const { arduino } = (globalThis.tavomiDesktop?.capabilities ?? {}) as { arduino?: object }
    if (!arduino) throw new Error('The bridge of the robot hardware is missing')
    page.arduino ??= arduino
  }
}
