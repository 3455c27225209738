import { AgoraSocketEvents } from '#common/school/second-class'
import { enterSecondClass, schoolZone, teacher } from '#test/harness/second-class'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const patience = { timeout: 60_000, interval: 200 }

test('a lesson of the second live classroom', { timeout: 300_000 }, async ({ service, startApp }) => {
  const { secondClass } = service.control.areas
  const app = await startApp({ screen: [1280, 800], environment: schoolZone })
  const { page, student } = await enterSecondClass(service, app, { startsIn: 20_000 })
  await sees(page, '离上课还有')
  await sees(page, '准备上课')
  await picture(page, 'second-class-preparing')
  await sees(page, '正式开始上课啦')
  await click(page, '确定')
  await expect.poll(() => secondClass.received(AgoraSocketEvents.STU_JOIN).length, patience).toBe(1)
  expect(secondClass.received(AgoraSocketEvents.STU_JOIN)).toMatchObject([
    { teacher: { id: teacher }, students: [{ id: student }, {}, {}, {}] },
  ])
  await picture(page, 'second-class')
})
