import type { Page } from 'puppeteer-core'

/** The portal leads to a class client on its own host, by HTTPS. Here the one at this address takes its place. */
export async function standInForSite(page: Page, client: string): Promise<void> {
  const session = await page.createCDPSession()
  session.on('Fetch.requestPaused', ({ requestId, request }) => {
    const headers = [{ name: 'location', value: client + new URL(request.url).search }]
    void session.send('Fetch.fulfillRequest', { requestId, responseCode: 302, responseHeaders: headers })
  })
  await session.send('Fetch.enable', { patterns: [{ urlPattern: 'https://127.0.0.1/*' }] })
}
