/*
 * Builds a modal dialog by hand and turns the way it was closed into the same kind of result that
 * the captcha service gives, so runCaptcha can treat both alike. The buttons only close the dialog
 * with their number as text; its close handler removes it and settles the promise.
 */
import look from '#common/ui/button.module.css'
import frame from '#common/ui/frame.module.css'
import type { CaptchaResult } from './captcha'
import './own-box.css'

/** A box of our own for deployments without a captcha service: one button passes, the other closes it. */
export function askHere(): Promise<CaptchaResult> {
  return new Promise(resolve => {
    const dialog = document.createElement('dialog')
    dialog.className = `captcha-box ${frame.frame}`
    const title = document.createElement('h2')
    title.className = frame.head!
    title.textContent = '安全验证'
    const text = document.createElement('p')
    text.textContent = '点一下绿色按钮，告诉我们你不是机器人'
    const button = (label: string, className: string, ret: number) => {
      const element = document.createElement('button')
      element.type = 'button'
      element.textContent = label
      element.className = `${look.button} ${look.small} ${className}`
      element.onclick = () => dialog.close(String(ret))
      return element
    }
    dialog.append(
      title,
      text,
      button('我不是机器人', `pass ${look.green}`, 0),
      button('关闭', `close ${look.quiet}`, 2),
    )
    // Escape closes the dialog without a value.
    dialog.onclose = () => {
      dialog.remove()
      // '0' gives ret 0 with a fresh UUID as the ticket; '2' and '' both give ret 2 with empty
      // texts, which runCaptcha throws.
      const passed = dialog.returnValue === '0'
      const ticket = passed ? crypto.randomUUID() : ''
      resolve({ ret: passed ? 0 : 2, ticket, randstr: ticket.slice(0, 8) })
    }
    document.body.append(dialog)
    dialog.showModal()
  })
}
