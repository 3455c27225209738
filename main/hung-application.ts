import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { clearAway } from '#platform/disk/held-files'
import { askBox } from '#platform/shell/message-box'
import { Shell, type ShellOptions } from '#platform/shell/shell'

/** The application is open and hangs. Asks the student, in a browser of its own, whether to end it. */
export async function askToEndSilent(options: ShellOptions): Promise<boolean> {
  console.error('塔沃米优已经打开，但是没有反应。')
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-ask-'))
  const shell = await Shell.start({ ...options, folder, stores: {}, capabilities: {} })
  const pressed = await askBox(shell, undefined, {
    title: options.title,
    text: '塔沃米优已经打开，但是没有反应。要结束它，重新打开吗？\n还没有保存的内容可能会丢失。',
    buttons: ['再等一等', '结束并重新打开'],
  })
  await shell.end()
  await clearAway(folder)
  return pressed === 1
}
