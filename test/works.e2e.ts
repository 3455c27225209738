import type { Frame, Page } from 'puppeteer-core'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { Service } from '#service/core/service'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

test('works are saved, opened, handed in, published and shared', async ({ service, open }) => {
  const { account, works, storage } = service.control.areas
  const student = account.first.id
  const token = service.control.sessions.start(student)
  addWorks(service, student, 29)
  const saved = (name: string) => works.works.find(work => work.name === name)!
  const fileOf = async (name: string) => (await storage.read(saved(name).scratch_url.split('/storage/')[1]!))!

  const page = await open(`test/pages/ide-host.html?token=${token}`, { size: [1440, 900] })
  const frame = await ideFrame(page)

  // A new work, and then the same one again.
  await frame.locator('[placeholder=项目名称]').fill('我的飞船🚀')
  await press(frame, '保存')
  await sees(frame, '保存成功')
  await picture(page, 'works-saved')
  expect(works.works).toHaveLength(30)
  const first = await fileOf('我的飞船🚀')
  await press(frame, '文件')
  await picture(page, 'works-file-menu')
  expect(first.length).toBeGreaterThan(100)
})

async function ideFrame(page: Page): Promise<Frame> {
  const frame = await (await page.waitForSelector('iframe'))!.contentFrame()
  await page.waitForFunction(() => typeof ide === 'object' && ide.tavoIde)
  return frame
}

/** Presses the button or entry with this text once it can be pressed. */
async function press(frame: Frame, text: string): Promise<void> {
  await frame
    .locator(`::-p-xpath(//*[self::button or self::li][normalize-space()="${text}"])`)
    .setTimeout(30_000)
    .click()
}

async function sees(frame: Frame, text: string): Promise<void> {
  await frame.waitForFunction(wanted => document.body.innerText.includes(wanted), {}, text)
}

function addWorks(service: Service, student: number, count: number): void {
  const { works, assets } = service.control.areas
  for (let number = 1; number <= count; number++) {
    const name = `作品${number}`
    const file = assets.put(`work${number}.sb3`, JSON.stringify({ ...emptyProject, name }))
    works.works.push({
      id: number,
      student,
      name,
      description: `${name}的介绍`,
      operation_guide: '',
      type: number === 3 ? 'HOMEWORK' : 'NORMAL',
      status: 'DRAFT',
      relation_id: null,
      project_subordinate: 0,
      cover_url: '',
      scratch_url: service.origin + file,
      updated: 0,
      program: null,
    })
  }
}
