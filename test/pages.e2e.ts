import { expect, test } from '#test/harness/test'

test.for(['renderer', 'static/web', 'static/ide', 'static/ide_rovik'])(
  '%s is served whole',
  async (path, { open }) => {
    const page = await open(`${path}/`)
    await page.waitForSelector('#app > *')
    // Without a student, the clients for students show their login page.
    expect(await page.title()).toMatch(/塔沃米优|登录/)
  },
)
