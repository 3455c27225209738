import type { ComponentProps } from 'react'
import { FormattedMessage } from 'react-intl'
import { Tooltip } from './Tooltip'

type Inherited = Omit<ComponentProps<typeof Tooltip>, 'text' | 'id'>

/** Says of what it encloses that it is not there yet. */
export function ComingSoonTooltip({ tooltipId, ...tooltip }: Inherited & { tooltipId?: string }) {
  return <Tooltip {...tooltip} id={tooltipId} text={<ComingSoonComponent />} />
}

export function ComingSoonComponent() {
  return <FormattedMessage id="gui.comingSoon.message4" defaultMessage="敬请期待" />
}
