import { agrees } from '../shell/services/message-box'

/** Neither the service nor this computer has taken the open work: whether the student lets it go. */
export const givesUp = (msg = '作品没有存下来，不留着它就找不回来了。'): Promise<boolean> =>
  agrees({
    title: '作品还没有保存',
    msg,
    confirmButtonText: '不要它了',
    cancelButtonText: '留着它',
    danger: true,
    isUnshift: true,
  })
