/*
 * Assembles the robot IDE as a product for the shared GUI. Most store slices, the messages and the
 * mirrored state come from the shared parts, while the palette, layout, works, VM profile and the
 * port and workspace slices are the robot's own. The toolbox XML is made once while this module
 * loads, as the first state of its slice. connect starts the program text following the blocks and
 * gives back the function that ends it.
 */
import { startAssets } from '#ide/gui/assets/default-assets'
import { emptyProject } from '#ide/gui/assets/default-project'
import { createAssetStore } from '#ide/gui/assets/ide-asset-store'
import { catalogue } from '#ide/gui/messages/catalogue'
import { mirroredState } from '#ide/gui/mirror/gui-state'
import type { Product } from '#ide/gui/product'
import { blockEndpoints, type Endpoints } from '#ide/gui/server/addresses'
import { menus } from '#ide/gui/store/menus'
import { mode } from '#ide/gui/store/mode'
import { project } from '#ide/gui/store/project'
import { token } from '#ide/gui/store/token'
import { toolbox } from '#ide/gui/store/toolbox'
import { vm } from '#ide/gui/store/vm'
import { projectsLib } from '#ide/gui/store/works-center'
import { VirtualMachine } from '#ide/vm/virtual-machine'
import { makeRobotToolbox } from './blocks/palette'
import { followSketch } from './follow-sketch'
import { RobotLayout } from './RobotLayout'
import { robotWorks } from './robot-works'
import { port, workspace } from './store'
import { robotProfile } from './vm-profile'

/** The student API has one address in all environments, and a robot's project needs no files of the asset host. */
function endpoints(development: boolean): Endpoints {
  // Asked for with false whatever the environment, so that the student API's address stays the
  // same.
  const { requestBase } = blockEndpoints(false)
  // The order matters: the later entries replace those from the spread, and undefined takes away
  // both asset addresses.
  return { ...blockEndpoints(development), requestBase, audioUri: undefined, imageUri: undefined }
}

/** The robot IDE: blocks for the school's robot, without a stage. */
export const robotIde: Product = {
  version: '3.37.0.448',
  logSource: 'Rovik-ide',
  logDefaults: {},
  endpoints,
  hasDevelopmentPaths: false,
  createVm({ assetsBase }) {
    const machine = new VirtualMachine(robotProfile)
    // The store starts with the assets of the empty project and is attached before the machine is
    // handed out.
    machine.attachStorage(createAssetStore(assetsBase, startAssets(emptyProject)))
    return machine
  },
  slices: { mode, menus, toolbox, vm, workspace, projectsLib, token, port, project },
  sliceStart: { toolbox: { toolboxXML: makeRobotToolbox() } },
  messages: catalogue,
  Layout: RobotLayout,
  mirroredState: { workspaceFullScreen: mirroredState.workspaceFullScreen!, show: mirroredState.show! },
  connect: followSketch,
  works: robotWorks,
  tabletExports: [
    'exportProject',
    'exportProjectCover',
    'exportIdeVersion',
    'exportStartCapture',
    'exportStopCapture',
    'exportSetCaptureInterval',
    'exportSynCaptureEvent',
    'exportCacheProject',
    'exportloadCachedProject',
  ],
  reportsResult: false,
  escapeAnswersAlert: false,
  hasConfirm: false,
}
