/*
 * Builds the public pages for works: one shared frame around either a fixed notice or a player.
 * The player page loads the work's file once its iframe has loaded, and only then enables the one
 * button that starts and stops it. Its script reaches `tavoPlayer` inside the iframe, which the
 * browser allows because both pages come from the same origin.
 */
import type { SavedWork } from '#common/school/work'
import { escapeXml } from '#common/xml-text'

const style = `
  body { display: grid; justify-items: center; gap: 16px; max-width: 880px; margin: 0 auto; padding: 24px;
    background: linear-gradient(#8ecbff, #e9f6ff) fixed; color: #2b3a55;
    font: 18px/1.7 "Microsoft YaHei", "PingFang SC", "Noto Sans CJK SC", sans-serif; }
  h1, p { margin: 0; overflow-wrap: anywhere; }
  p { white-space: pre-line; }
  iframe { width: min(100%, (100vh - 210px) * 4 / 3); aspect-ratio: 4 / 3; border: 6px solid #fff; border-radius: 18px; box-sizing: border-box; background: #fff; }
  button { padding: 10px 48px; border: 0; border-radius: 26px; background: #ffa640; color: #5a2a00; font: inherit; font-weight: 700; }
  button:disabled { opacity: 0.6; }`

/**
 * Only the title is escaped here. `body` goes in as markup, so callers must escape the texts they
 * put into it.
 */
const page = (title: string, body: string) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8" />
<meta name="viewport" content="width=device-width" />
<title>${escapeXml(title)}</title>
<link rel="icon" href="data:," />
<style>${style}
</style>
${body}
</html>
`

export const noWorkPage = page(
  '塔沃米优作品',
  '<h1>这里没有作品</h1><p>它还没有发布，或者已经取消发布了。</p>',
)

/** Where everybody can play a published work. */
export function workPage({ id, name, description, operation_guide, scratch_url }: SavedWork): string {
  const work = JSON.stringify({ id, address: scratch_url }).replaceAll('<', '\\u003c')
  return page(
    name,
    `<h1>${escapeXml(name)}</h1>
<script>
  const work = ${work}
  let plays = false
  const player = () => document.querySelector('iframe').contentWindow.tavoPlayer
  function show(button, playing) {
    plays = playing
    button.textContent = plays ? '停止' : '开始'
  }
  async function load(button) {
    player().setUserInfo(null)
    try {
      await player().loadProject(work.address, work.id)
      show(button, false)
      button.disabled = false
      player().onStop?.(() => show(button, false))
    } catch {
      button.textContent = '作品没有载入成功'
    }
  }
  function press(button) {
    const playing = !plays
    if (playing) player().play()
    else player().stop()
    show(button, playing)
    document.querySelector('iframe').contentWindow.focus()
  }
</script>
<iframe src="/ide/work-player.html" title="作品" onload="load(document.querySelector('button'))"></iframe>
<button disabled onclick="press(this)">正在载入…</button>
<p>${escapeXml(description ?? '')}</p>
<p>${escapeXml(operation_guide ?? '')}</p>`,
  )
}
