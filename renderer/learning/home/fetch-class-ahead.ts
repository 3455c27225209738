import { hasRelay } from '#common/relay'
import { whenIdle } from '#common/when-idle'

let done = false

/**
 * While the child looks at the home page, the browser already fetches the files of the class page and its editor, and
 * compiles their scripts: the class window shares its process.
 */
export function fetchClassAhead(): void {
  if (done || !hasRelay()) return
  done = true
  whenIdle(async () => {
    for (const folder of ['/static/web/', '/static/ide/']) {
      const page = await fetch(`${folder}index.html`).then(reply => reply.text())
      for (const [, file] of page.matchAll(/(?:src|href)="\.\/(scripts\/[^"]+)"/g))
        document.head.append(
          Object.assign(document.createElement('link'), {
            rel: file!.endsWith('.js') ? 'modulepreload' : 'prefetch',
            href: folder + file,
          }),
        )
    }
  }, 10_000)
}
