import type { Frame } from 'puppeteer-core'
import { waitFor } from './app'
import { sees } from './sign-in'

/** Presses the topmost button or entry with this text once it can be pressed. */
export async function press(ide: Frame, text: string): Promise<void> {
  const pressed = `(//*[self::button or self::li][normalize-space()="${text}"])[last()]`
  await ide.waitForFunction(isOnTop, { timeout: 30_000 }, pressed)
  await ide.locator(`::-p-xpath(${pressed})`).setTimeout(30_000).click()
}

/** Runs in the IDE. A cover or dialog that is on its way out, there or in the page around it, would take the press. */
function isOnTop(path: string): boolean {
  const type = XPathResult.FIRST_ORDERED_NODE_TYPE
  let at = document.evaluate(path, document, null, type).singleNodeValue as Element | null
  if (!at) return false
  at.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  const place = at.getBoundingClientRect()
  let [x, y] = [place.x + place.width / 2, place.y + place.height / 2]
  while (at) {
    if (!at.contains(at.ownerDocument.elementFromPoint(x, y))) return false
    at = at.ownerDocument.defaultView!.frameElement
    const frame = at?.getBoundingClientRect()
    x += frame?.x ?? 0
    y += frame?.y ?? 0
  }
  return true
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

/** Presses the notice of a failure, which stays at least two seconds and until somebody is there. */
export async function readFailure(ide: Frame): Promise<void> {
  await waitFor('the notice to go', async () => {
    await ide.click('header [role=status]').catch(() => {})
    return (await ide.$('header [role=status]')) === null
  })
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
