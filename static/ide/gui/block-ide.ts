import { GuiLayout } from './layout/GuiLayout'
import { catalogue } from './messages/catalogue'
import type { Product } from './product'
import { VirtualMachine } from './session/virtual-machine'
import { followVm } from './session/vm-events'
import { blockEndpoints } from './start/environment'
import { slices } from './store/slices'

export const blockIde: Product = {
  version: '3.37.1.472',
  logSource: 'scratch-ide',
  logDefaults: { user_agent: navigator.userAgent },
  endpoints: blockEndpoints,
  createVm: () => new VirtualMachine(),
  slices,
  sliceStart: {},
  messages: catalogue,
  Layout: GuiLayout,
  connect: followVm,
  tabletExports: [
    'exportProject',
    'exportProjectCover',
    'exportSaveProjectOnProgress',
    'exportIdeVersion',
    'exportCacheProject',
    'exportloadCachedProject',
    'exportloadProjectData',
  ],
  reportsResult: true,
  hasConfirm: true,
}
