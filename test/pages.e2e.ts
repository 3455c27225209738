import { expect, test } from '#test/harness/test'

test.for(['renderer', 'static/web', 'static/ide', 'static/ide_rovik'])(
  '%s is served whole',
  async (path, { open }) => {
    const page = await open(`${path}/`)
    await page.waitForSelector('#app > *')
    expect(await page.title()).toBe('塔沃米优')
  },
)
