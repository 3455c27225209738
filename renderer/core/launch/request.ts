import { onEvent } from '#common/click-events'

/** What a page asks for when it opens a class window. */
export interface LaunchRequest {
  /**
   * Pairs for the class client, joined by "&" and written as they are; null for none. It is also updated alone: their
   * names stay.
   */
  params: string | null
  type: 'startCreating' | 'attendClass' | 'doHomework' | 'modify'
  source: 'home' | 'creation' | 'currentSeries'
  /** Only the first-run guide sets it: the main window stays open behind the class. */
  guide?: boolean
}

const labels: Record<LaunchRequest['type'] | LaunchRequest['source'], string> = {
  startCreating: '种类：Vu-开始创作按钮',
  attendClass: '种类：Vu-上课按钮（我的课程、正在进行）',
  doHomework: '种类：Vu-做作业按钮',
  modify: '种类：Vu-修改（作品）按钮',
  home: '来源：Vu-学习主页',
  creation: '来源：Vu-我的作品页',
  currentSeries: '来源：Vu-本期课程页',
}

export function countLaunch({ type, source }: LaunchRequest): void {
  for (const value of [type, source]) onEvent('clik_ide_tvmoczpt_home_page entry', labels[value])
}
