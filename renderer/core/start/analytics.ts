/*
 * Sends user events to web analytics through a queue on the global object; events that come before
 * the queue exists are dropped.
 */
import { deployment } from '#common/deployment'

export interface AnalyticsEvent {
  category: string
  action: string
  label?: string
  value?: unknown
}

const page = globalThis as { _hmt?: unknown[][] }

/** Loads the web analytics, which read the page's queue. Off without a script. */
export function startAnalytics(): void {
  const { analyticsScript } = deployment()
  if (!analyticsScript) return
  page._hmt ??= []
  const script = document.createElement('script')
  script.src = analyticsScript
  document.head.append(script)
}

export const $baiduAnalytics = {
  baiduEvent({ category, action, label, value }: AnalyticsEvent): void {
    // An empty label also becomes the text 'null'; the value passes unchanged, undefined included.
    page._hmt?.push(['_trackEvent', category, action, label || 'null', value])
  },
}
