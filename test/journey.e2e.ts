/*
 * Goes the whole way of a student without lessons: signs in at home, opens the class window, waits
 * for the default project and saves it, then looks for the result in the service.
 */
import { waitFor } from '#test/harness/app'
import { ideOf } from '#test/harness/class-ide'
import { startCreating } from '#test/harness/home'
import { signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

test('from signing in to a saved block program', async ({ service, app }) => {
  const { lessons, account, works, storage } = service.control.areas
  lessons.set(account.first.id, [])
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, '图形编程')

  const window = await app.page('class')
  const frame = await ideOf(window)
  await waitFor('the default project', () => frame.evaluate(() => document.body.innerText.includes('可乐')))
  await picture(window, 'class-ide')
  await frame.locator('::-p-text(保存)').click()
  await waitFor('the message', () => frame.evaluate(() => document.body.innerText.includes('保存成功')))
  await picture(window, 'class-saved')
  const [work] = works.works
  expect(work).toMatchObject({ student: account.first.id, type: 'NORMAL' })
  // The record alone proves little: its address without the leading /storage/ is the key under
  // which the file itself must be found.
  expect(await storage.read(new URL(work!.scratch_url).pathname.replace('/storage/', ''))).toBeTruthy()
})
