import { agrees } from '../../shell/services/message-box'

/** Links that want a window of their own open in the student's browser, after a question. */
export function guardLinks(): () => void {
  const desktop = globalThis.tavomiDesktop
  if (!desktop) return () => {}
  async function follow(event: MouseEvent): Promise<void> {
    const link = event.target instanceof Element ? event.target.closest('a') : null
    // The right button opens nothing.
    if (event.button === 2 || !link?.target.startsWith('_blank')) return
    event.preventDefault()
    const question = { title: '提示', msg: `是否用浏览器打开"${link.href}"页面` }
    if (await agrees(question)) await desktop!.capabilities.outside.open(link.href)
  }
  // The second is the wheel's.
  const presses = ['click', 'auxclick'] as const
  for (const press of presses) document.addEventListener(press, follow)
  return () => {
    for (const press of presses) document.removeEventListener(press, follow)
  }
}
