import { loadAnew } from '../shell/keep-on-leaving'
import { $msgBox } from '../shell/services/message-box'

/**
 * The page cannot go on without the service.
 * @param workAlone what the student can do without it; else the question comes back until the student agrees
 * @param signal takes the question back: the service is there again
 */
export async function askForReload(workAlone?: () => void, signal?: AbortSignal): Promise<void> {
  const answer = $msgBox.show({
    title: '请重新连接',
    msg: '请点击确认按钮重新连接',
    confirmButtonText: '确认',
    ...(workAlone && { cancelButtonText: '先自己创作' }),
    ...(signal && { signal }),
  })
  await answer.then(loadAnew, () => (workAlone ? workAlone() : askForReload()))
}
