import { strFromU8, unzipSync } from 'fflate'
import type { IdePage } from '#ide/gui/page'
import { sees } from '#test/harness/sign-in'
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

test('the page that a lesson’s reminder leads to has its files, and what follows "#"', async ({
  service,
  open,
}) => {
  const page = await open('static/web/')
  await page.goto(`${service.origin}/scratch/?mode=1#/registered?token=t`)
  await sees(page, '注册')
  expect(page.url()).toBe(`${service.origin}/scratch?mode=1#/registered?token=t`)
})

test('the web site has an IDE of its own, which signs what it saves', async ({ service, open }) => {
  const { account, works, storage } = service.control.areas
  const page = await open('static/web/')
  await page.goto(`${service.origin}/ide/?token=${service.control.sessions.start(account.first.id)}`)
  await page.waitForFunction(() => (globalThis as unknown as IdePage).tavoIde, { polling: 200 })
  const version = '3.37.1.470'
  expect(await page.evaluate(() => (globalThis as unknown as IdePage).tavoIde!.getIdeVersion())).toBe(version)
  await page.locator('::-p-text(保存)').click()
  await sees(page, '保存成功')
  const file = await storage.read(works.works[0]!.scratch_url.split('/storage/')[1]!)
  expect(JSON.parse(strFromU8(unzipSync(new Uint8Array(file!))['project.json']!)).ideVersion).toBe(version)
})
