import { $msgBox } from '../shell/services/message-box'

/** The page cannot go on without the service. */
export async function askForReload(): Promise<void> {
  // There is no other way on, so the question comes back until the student agrees.
  const answer = $msgBox.show({
    title: '请重新连接',
    msg: '请点击确认按钮重新连接',
    confirmButtonText: '确认',
  })
  await answer.then(() => location.reload(), askForReload)
}
