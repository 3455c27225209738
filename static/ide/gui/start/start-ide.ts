/*
 * Starts the editor in a fixed order: the address and the shared globals, then monitoring and the
 * tracker, the page's guards, the dialogs, and last the IdeGui itself. With the load result,
 * onLoaded publishes the instance as idePage.tavoIde and tells the hosts. Until then the dialog
 * functions only write to the console.
 */
import { refuseDroppedFiles } from '#common/dropped-files'
import { startMonitoring } from '#common/monitoring'
import { guardSecondPress } from '#common/second-press'
import { IdeGui } from '../host/ide-gui'
import { iPadApp, isIpad } from '../kit/device'
import { type HostFrame, hostPage, type IdeLoadResult, idePage } from '../page'
import type { Product } from '../product'
import { isDev } from './environment'
import { startTracker } from './start-tracker'

/** Puts the editor on the page, with the globals that it shares with its hosts. */
export async function startIde(product: Product): Promise<void> {
  // As a property: hosts take the question away by clearing it. They do so when the page has loaded.
  window.onbeforeunload = () => true
  // Outside a frame frameElement is null and the address stays. Code that reads parameters from
  // location before this point would see the old address.
  const address = await (frameElement as HostFrame | null)?.tavoIdeAddress
  if (address) history.replaceState(null, '', address)
  const { nickname = '', user_id = '' } = hostPage.classInfo ?? {}
  // startTracker reads user_id from here, so this has to come first.
  idePage.userInfo = { nickname, user_id, name: '', token: '' }
  idePage.projectInfo = { projectId: '' }
  startMonitoring({
    release: product.version,
    development: isDev,
    watches: { enableSPA: true, useFmp: true, enableConsole: true },
  })
  startTracker(product)
  guardSecondPress()
  refuseDroppedFiles()
  defineDialogs(product)
  idePage.IdeGui = IdeGui
  const ide = new IdeGui(createRootElement(), onLoaded, product)

  function onLoaded(result: IdeLoadResult) {
    idePage.tavoIde = ide
    console.log('ide loaded: ', result)
    // A result with an error code is passed on for every product, a plain success only if the
    // product reports results; otherwise the hosts are called without an argument.
    const told = product.reportsResult || result.code ? [result] : []
    hostPage.tavoIdeLoad?.(...told)
    idePage.noticeIdeLoaded?.(...told)
    idePage.tavomi?.UIManager?.didFinishedLoadProject?.()
  }
}

/**
 * The functions look up idePage.tavoIde at each call, so they can be handed out before the editor
 * exists.
 */
function defineDialogs({ hasConfirm }: Product) {
  idePage.customAlert = (message, ...rest) => {
    if (idePage.tavoIde) idePage.tavoIde.customAlert(message, ...rest)
    else console.log('alert: ', message)
  }
  if (hasConfirm)
    idePage.customConfirm = (message, title, ...callbacks) => {
      if (idePage.tavoIde) idePage.tavoIde.customConfirm?.(message, title, ...callbacks)
      else console.log('confirm: ', title, message)
    }
}

function createRootElement(): HTMLElement {
  const root = document.createElement('div')
  root.id = 'app'
  root.setAttribute('device', isIpad || iPadApp ? 'pad' : 'pc')
  document.body.append(root)
  return root
}
