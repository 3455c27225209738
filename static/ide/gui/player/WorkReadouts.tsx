/*
 * Lays monitors and a ranking over the stage, using the editor's components outside the editor.
 * For these it builds a small store and a session with just the VM and that store. Monitor events
 * go into the store, rankings into local state, and both displays are scaled by the measured size
 * of the stage's canvas.
 */
import { useEffect, useState } from 'react'
import { IntlProvider } from 'react-intl'
import { Provider } from 'react-redux'
import type { RankingEntry } from '#ide/vm/runtime-events'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { chinese } from '../messages/zh-cn'
import { MonitorList } from '../monitors/MonitorList'
import type { IdeApi } from '../server/ide-api'
import { endAll } from '../session/end-all'
import { followMonitors } from '../session/follow-monitors'
import type { IdeSession } from '../session/session'
import { SessionContext } from '../session/use-session'
import { RankingList } from '../stage/RankingList'
import { stageRenderer } from '../stage/stage-renderer'
import { startLocales } from '../store/locales'
import { monitorLayout } from '../store/monitor-layout'
import { monitors } from '../store/monitors'
import type { StageDimensions } from '../store/stage-dimensions'
import { createIdeStore } from '../store/store'

/** What the work counts, and how its players stand, over its stage. */
export function WorkReadouts({ vm }: { vm: VirtualMachine }) {
  // Made by the initializer, so that one store lasts as long as the component; a new one on each
  // render would lose the monitors.
  const [store] = useState(() =>
    createIdeStore(
      { monitors, monitorLayout },
      { locales: startLocales({ 'zh-cn': chinese }, '', ''), api: {} as IdeApi },
    ),
  )
  // Empty means that no ranking is shown, which is also how hiding it works.
  const [ranking, setRanking] = useState<readonly RankingEntry[]>([])
  const stageSize = useStageSize(vm)
  // Subscribes even while the size is unknown and nothing is rendered, so that early updates are
  // kept.
  useEffect(
    () =>
      endAll([
        followMonitors(vm, store),
        vm.runtime.on('UPDATE_RANKING_LIST', setRanking),
        vm.runtime.on('HIDE_RANKING_LIST', () => setRanking([])),
      ]),
    [vm, store],
  )
  if (!stageSize) return null
  return (
    // Monitors that nobody can arrange ask no more of a session.
    <SessionContext value={{ vm, store } as IdeSession}>
      <Provider store={store}>
        <IntlProvider locale="zh-cn" messages={chinese}>
          <MonitorList draggable={false} stageSize={stageSize} />
          {ranking.length > 0 && <RankingList data={ranking} stageSize={stageSize} />}
        </IntlProvider>
      </Provider>
    </SessionContext>
  )
}

/** Follows the stage's picture, which is as large as the page has room for. */
function useStageSize(vm: VirtualMachine): StageDimensions | undefined {
  // Undefined until the first measurement, and until then the readouts are not drawn.
  const [size, setSize] = useState<StageDimensions>()
  useEffect(() => {
    const { canvas } = stageRenderer(vm)
    // The observer also reports once when observing begins, which gives the first size. The
    // stage's own dimensions are read anew at each report, as another project may have changed
    // them. A canvas 960 pixels wide showing a stage of 480 units has the scale 2.
    const observer = new ResizeObserver(() => {
      const { clientWidth: width, clientHeight: height } = canvas
      const { STAGE_WIDTH: widthDefault, STAGE_HEIGHT: heightDefault } = vm.runtime
      setSize({ width, height, widthDefault, heightDefault, scale: width / widthDefault })
    })
    observer.observe(canvas)
    return () => observer.disconnect()
  }, [vm])
  return size
}
