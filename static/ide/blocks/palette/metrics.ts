import * as Blockly from 'blockly/core'
import type { PaletteFlyout } from './flyout'

type Region = Blockly.MetricsManager.ContainerRegion

/** The size of the contents comes from their layout: asking the browser for it would draw thousands of pixels. */
export class PaletteMetrics extends Blockly.FlyoutMetricsManager {
  private get palette() {
    return this.flyout_ as PaletteFlyout
  }

  override getContentMetrics(inWorkspaceUnits?: boolean): Region {
    const { width, height } = this.palette.contentSize
    const scale = inWorkspaceUnits ? 1 : this.workspace_.scale
    return { width: width * scale, height: height * scale, top: 0, left: 0 }
  }

  /** Below the last category there is room to scroll it to the top. */
  override getScrollMetrics(inWorkspaceUnits?: boolean, view?: Region, content?: Region): Region {
    const contents = content ?? this.getContentMetrics(inWorkspaceUnits)
    const padding = this.palette.calculateBottomPadding(
      contents,
      view ?? this.getViewMetrics(inWorkspaceUnits),
    )
    const { height, ...rest } = super.getScrollMetrics(inWorkspaceUnits, view, contents)
    return { ...rest, height: height + padding }
  }
}
