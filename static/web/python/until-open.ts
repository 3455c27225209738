import { $msgBox } from '../shell/services/message-box'

let wanted = 0

/** Opens a project of the class; after a failure a press tries again, unless another one has come meanwhile. */
export async function untilOpen(open: () => Promise<boolean>): Promise<boolean> {
  const own = ++wanted
  while (!(await open())) {
    if (own !== wanted) return false
    const notice = { title: '载入失败', msg: '老师发来的作品没有打开，请点击确定重新载入' }
    await $msgBox.alert(notice).catch(() => {})
    if (own !== wanted) return false
  }
  return own === wanted
}
