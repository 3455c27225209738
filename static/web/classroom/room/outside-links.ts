import { agrees } from '../../shell/services/message-box'

/** Links that want a window of their own open in the student's browser, after a question. */
export function guardLinks(): () => void {
  const desktop = globalThis.tavomiDesktop
  if (!desktop) return () => {}
  async function follow(event: MouseEvent): Promise<void> {
    const link = event.target instanceof Element ? event.target.closest('a') : null
    if (!link?.target.startsWith('_blank')) return
    event.preventDefault()
    const question = { title: '提示', msg: `是否用浏览器打开"${link.href}"页面` }
    if (await agrees(question)) await desktop!.capabilities.outside.open(link.href)
  }
  document.addEventListener('click', follow)
  return () => document.removeEventListener('click', follow)
}
