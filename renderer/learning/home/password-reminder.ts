import { $Ajax } from '../../core/api/ajax'
import { $globalStore } from '../../core/desktop/global-store'
import { $msgBox } from '../../core/feedback/msg-box'
import { isDesktopClient } from '../../core/platform'
import { handOver } from '../../core/router/hand-over'
import { router } from '../../core/router/router'
import { useRootStore } from '../../core/stores/root'
import { useSeriesStore } from '../../core/stores/series'

const shownKey = 'update_default_passwd'

/**
 * Asks a student who still has the password that the school has given to change it: once in a run of the application,
 * in as many runs as the service wants, and never close to a lesson.
 */
export function showChangePassword(): void {
  const root = useRootStore()
  const left = root.user.update_default_passwd ?? 0
  if (!isDesktopClient || left <= 0 || $globalStore.getItem(shownKey) || useSeriesStore().startsWithin(40))
    return
  $globalStore.setItem(shownKey, true)
  $msgBox
    .alert({
      title: '密码修改提示',
      msg: '亲爱的用户，您的初始密码为手机号后8位， 为了您的账号安全，请尽快修改密码哦～',
      confirmButtonText: '去修改',
      closeVisible: true,
    })
    .then(() => {
      handOver('changePwd', { defaultTips: '1' })
      router.push({ name: 'changePwd' })
    })
  root
    .newestStudent()
    .then(user => {
      user.update_default_passwd = left - 1
      return $Ajax.UpdateUserInfo({ user })
    })
    .catch(() => {})
}
