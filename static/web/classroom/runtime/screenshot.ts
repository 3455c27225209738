/** What an extension of an ordinary browser offers to pages that know its id. */
interface ExtensionPort {
  sendMessage(extension: string, message: { type: string }, answer: (picture?: string) => void): void
}

declare global {
  var chrome: { runtime?: ExtensionPort } | undefined
}

const limit = 5000

/** The id of the extension that can capture the screen, where the page does not run in the application. */
export function captureExtension(): string | null {
  return sessionStorage.getItem('getScreenMediaJSExtensionId')
}

/** The page as the student sees it. */
export function takeScreenshot(): Promise<Blob> {
  return Promise.race([
    globalThis.tavomiDesktop ? fromApplication(globalThis.tavomiDesktop) : fromExtension(),
    new Promise<never>((_done, fail) => setTimeout(() => fail(new Error('获取截屏超时')), limit)),
  ])
}

async function fromApplication({
  capabilities,
}: NonNullable<typeof globalThis.tavomiDesktop>): Promise<Blob> {
  return new Blob([(await capabilities.screenshot.take()) as Uint8Array<ArrayBuffer>], { type: 'image/jpeg' })
}

async function fromExtension(): Promise<Blob> {
  const id = captureExtension()
  const port = globalThis.chrome?.runtime
  if (!id || !port) throw new Error('没有截屏插件')
  const picture = await new Promise<string | undefined>(done =>
    port.sendMessage(id, { type: 'screenshot' }, done),
  )
  if (!picture) throw new Error('获取截屏失败')
  return (await fetch(picture)).blob()
}
