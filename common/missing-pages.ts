import type { Router } from 'vue-router'

const question = {
  title: '提示',
  msg: '页面没有加载出来，请检查网络后重试',
  confirmButtonText: '重试',
}

/** Whether the site answers: without that, a page that is loaded anew would be the browser's own, with no way back. */
export function siteAnswers(): Promise<boolean> {
  return fetch(location.pathname, { cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )
}

/**
 * Most pages load when they are first opened. Without a network, or once the site's files have been replaced, they
 * don't come: the student is told, and can try again. Browsers may remember a failed load, so the whole site is loaded
 * anew, on the page that was wanted.
 * @param agrees asks the student
 */
export function tellMissingPages(
  router: Router,
  agrees: (request: typeof question) => Promise<boolean>,
): void {
  router.onError(async (_failure, { fullPath }) => {
    while (await agrees(question)) {
      if (!(await siteAnswers())) continue
      history.replaceState(null, '', `#${fullPath}`)
      location.reload()
      return
    }
  })
}
