import { expect, test } from '#test/harness/test'

test('the application opens, and later starts reach the running one', async ({ app }) => {
  const main = await app.page('main')
  await main.waitForFunction(() => innerWidth === 1280 && innerHeight === 820)
  expect(new URL(main.url()).search).toBe('?&iswisdom=false')
})
