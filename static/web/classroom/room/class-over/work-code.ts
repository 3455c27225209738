/** The page on which a phone shows a work. */
export function previewAddress(mobileSite: string, projectId: number): string {
  return `${mobileSite}/?id=${projectId}#/preview`
}

const lookPause = 5000
const longestLook = 600_000

/** Asks again and again whether a phone has read the code, for ten minutes at most. @returns what ends it sooner */
export function lookForScan(isScanned: () => Promise<boolean>, found: () => void): () => void {
  let time = 0
  const timer = setInterval(async () => {
    time += lookPause
    if (time > longestLook) clearInterval(timer)
    if (!(await isScanned().catch(() => false))) return
    clearInterval(timer)
    found()
  }, lookPause)
  return () => clearInterval(timer)
}
