import { siteAnswers } from '#common/missing-pages'
import { loadAnew } from './keep-on-leaving'
import { $msgBox } from './services/message-box'

/** The part whose files did not come last. */
const missingKey = 'missingPart'

const askForReload = () =>
  $msgBox.alert({
    title: '页面没有加载完整',
    msg: '有些内容没有下载下来，可能是网络不太好。\n请点击按钮，重新加载页面。',
    confirmButtonText: '重新加载',
  })

/**
 * Loads a part of the client when it is first needed. Browsers remember what has failed to come, so only a new page can
 * ask for it again: once by itself, then as often as the student wants.
 */
export async function loadPart<Part>(name: string, load: () => Promise<Part>): Promise<Part> {
  try {
    const part = await load()
    if (sessionStorage.getItem(missingKey) === name) sessionStorage.removeItem(missingKey)
    return part
  } catch (error) {
    console.warn(error)
    if (sessionStorage.getItem(missingKey) === name) await askForReload()
    while (!(await siteAnswers())) await askForReload()
    sessionStorage.setItem(missingKey, name)
    await loadAnew()
    // The page goes.
    return new Promise(() => {})
  }
}
