import { adaptIde } from '../../class-window/ide-adapter'
import { askForUnsavedWork, ideFrame, ideWindow } from '../../class-window/ide-frame'
import { endApp } from '../../shell/desktop-window'
import { $msgBox } from '../../shell/services/message-box'
import { useRootStore } from '../../shell/stores/root'
import type { Work } from './work'

/**
 * Waits for the IDE in the page's frame and takes hold of it.
 * @param failures so many the IDE tells of until even its default project cannot be opened
 */
export function awaitIde(work: Work, failures: number): Promise<void> {
  // Not sooner: a frame that is touched before its page has come keeps its empty window, without our start-up script.
  ideFrame()?.addEventListener('load', () => askForUnsavedWork(() => work.ide), { once: true })
  return new Promise(done => {
    window.tavoIdeLoad = result => {
      // Without the default project there is nothing to work with.
      if (result?.code) return void (--failures <= 0 && tellFailure())
      const ide = ideWindow()?.tavoIde
      if (!ide || work.ide) return
      askForUnsavedWork(() => work.ide)
      const { connection } = work.above
      work.ide = adaptIde(ide, connection)
      work.ide.setToken(useRootStore().token)
      const { nickname, name } = connection.me
      ide.setUserInfo({ nickname: nickname || name })
      done()
    }
  })
}

function tellFailure(): void {
  const notice = { title: '电脑资源不足', msg: '请点击确认关闭应用后手动重启应用' }
  $msgBox.alert({ ...notice, confirmButtonText: '确认' }).then(endApp)
}
