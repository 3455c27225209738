import { Emitter } from '#common/emitter'
import { escapeXml } from '#common/xml-text'
import type { Shell } from './shell'
import type { ShellWindow } from './shell-window'

export interface MessageBox {
  title: string
  text: string
  /** From left to right; the last one is the main one. */
  buttons: string[]
  /** Takes the box away unanswered: there is nothing to ask any more. */
  until?: Promise<unknown>
}

/**
 * Asks in a small window in front of its owner. Resolves with the number of the pressed button, or -1 when the
 * student closed the box or it went by itself. It lives on a site of its own, so that a hung page of ours does not block it.
 */
export async function askBox(shell: Shell, owner: ShellWindow | undefined, box: MessageBox): Promise<number> {
  const pressed = new Emitter<{ press: [button: number] }>()
  const answers = box.buttons.map((_, index) =>
    shell.servePage(reply => {
      reply.writeHead(204).end()
      pressed.emit('press', index)
    }),
  )
  const page = shell.servePage(reply => {
    reply.writeHead(200, { 'content-type': 'text/html; charset=utf-8' })
    reply.end(
      boxPage(
        box,
        answers.map(answer => answer.path),
      ),
    )
  })
  const window = shell.openWindow({
    name: 'box',
    page: 'bare',
    address: `http://localhost:${shell.server.port}${page.path}`,
    size: [420, 200],
    title: box.title,
    over: owner,
  })
  const answer = await new Promise<number>(done => {
    pressed.once('press', done)
    window.events.once('closed', () => done(-1))
    owner?.events.once('closed', () => done(-1))
    void box.until?.then(() => done(-1))
  })
  for (const { remove } of [page, ...answers]) remove()
  await window.destroy()
  return answer
}

function boxPage({ title, text, buttons }: MessageBox, paths: string[]): string {
  const choices = buttons
    .map((label, index) => `<button value="${paths[index]}">${escapeXml(label)}</button>`)
    .join('')
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="google" content="notranslate">
<link rel="icon" href="data:,">
<title>${escapeXml(title)}</title>
<style>
  body { margin: 0; height: 100vh; display: flex; flex-direction: column; font: 15px/1.6 system-ui, "Noto Sans SC", "Microsoft YaHei", sans-serif; color: #3a3f5c; background: #fff; }
  p { flex: 1; margin: 0; padding: 28px 28px 12px; white-space: pre-wrap; overflow: auto; }
  nav { display: flex; justify-content: flex-end; gap: 12px; padding: 0 28px 24px; }
  button { padding: 7px 24px; border-radius: 18px; font: inherit; color: #4c7dff; background: none; border: 1px solid #c9d6ff; cursor: pointer; }
  button:last-child { color: #fff; background: #4c7dff; border-color: #4c7dff; }
  button:focus-visible { outline: 2px solid #ffd34e; }
</style>
<p>${escapeXml(text)}</p>
<nav>${choices}</nav>
<script>
  for (const button of document.querySelectorAll('button')) button.onclick = () => fetch(button.value)
</script>`
}
