import { expect, test } from '#test/harness/test'

test('the school’s web site serves the class client and the block IDE whole', async ({ service, open }) => {
  for (const [path, file] of [
    ['scratch', '/scripts/'],
    ['ide/', '/ide/scripts/'],
  ] as const) {
    const page = await open('static/web/')
    await page.goto(`${service.origin}/${path}`)
    await page.waitForSelector('#app > *')
    expect(service.control.received(file).length).toBeGreaterThan(0)
  }
})
