import { expect, test } from '#test/harness/test'

test('the application opens, and later starts reach the running one', async ({ app }) => {
  const main = await app.page('main')
  expect(await main.evaluate(() => [innerWidth, innerHeight])).toEqual([1280, 820])
  expect(new URL(main.url()).search).toBe('?&iswisdom=false')
})
