import type { Frame } from 'puppeteer-core'
import { sees } from './sign-in'

/** Presses the topmost button or entry with this text once it can be pressed. */
export async function press(ide: Frame, text: string): Promise<void> {
  const pressed = `//*[self::button or self::li][normalize-space()="${text}"]`
  await ide.locator(`::-p-xpath((${pressed})[last()])`).setTimeout(30_000).click()
}

export async function choose(ide: Frame, menu: string, entry: string): Promise<void> {
  await ide.locator(`::-p-xpath(//header//button[normalize-space()="${menu}"])`).hover()
  await press(ide, entry)
}

export async function save(ide: Frame): Promise<void> {
  await ide.waitForFunction(() => !document.body.innerText.includes('保存成功'))
  await press(ide, '保存')
  await sees(ide, '保存成功')
}

/** Opens a file of the student's computer in place of the open project. */
export async function openFile(ide: Frame, path: string): Promise<void> {
  const [chooser] = await Promise.all([ide.page().waitForFileChooser(), choose(ide, '文件', '从电脑中上传')])
  await chooser.accept([path])
  await press(ide, '确认')
  await ide.waitForFunction(() => !document.body.innerText.includes('正在载入作品'))
}

/** What cannot be chosen in the file menu. */
export async function disabledEntries(ide: Frame): Promise<(string | null)[]> {
  await ide.locator('header button').hover()
  await ide.waitForSelector('[role=menuitem]')
  return ide.$$eval('[role=menuitem][aria-disabled=true]', entries => entries.map(entry => entry.textContent))
}
