/*
 * Describes the block IDE as data: which block packages it has, how its devices are made and which
 * abilities are switched on. `BlockRegistry` goes through the values of `packages` in order and
 * constructs each class with the runtime. It does not read the keys, so the `scratch3_` names have
 * no influence on the opcodes that get registered.
 */
import { Clock } from './devices/clock'
import { Keyboard } from './devices/keyboard'
import { Mouse } from './devices/mouse'
import { MouseWheel } from './devices/mouse-wheel'
import { UserData } from './devices/user-data'
import { Video } from './devices/video'
import { CloudDataBlocks } from './packages/cloud-data'
import { ControlBlocks } from './packages/control'
import { DataBlocks } from './packages/data'
import { EventBlocks } from './packages/event'
import { LocationBlocks } from './packages/location'
import { LooksBlocks } from './packages/looks'
import { MotionBlocks } from './packages/motion'
import { OperatorBlocks } from './packages/operators'
import { ProcedureBlocks } from './packages/procedures'
import { SensingBlocks } from './packages/sensing'
import { SoundBlocks } from './packages/sound'
import type { Profile } from './profile'

/** The block IDE: all packages and devices, and programs run. */
export const blockProfile: Profile = {
  packages: {
    scratch3_control: ControlBlocks,
    scratch3_event: EventBlocks,
    scratch3_looks: LooksBlocks,
    scratch3_motion: MotionBlocks,
    scratch3_operators: OperatorBlocks,
    scratch3_sound: SoundBlocks,
    scratch3_sensing: SensingBlocks,
    scratch3_location: LocationBlocks,
    scratch3_data: DataBlocks,
    scratch3_cloud_data: CloudDataBlocks,
    scratch3_procedures: ProcedureBlocks,
  },
  // Called with a runtime and not evaluated on import, because several devices need that runtime
  // in their constructor. Two runtimes that each call it share no device.
  devices: runtime => ({
    clock: new Clock(),
    keyboard: new Keyboard(runtime),
    mouse: new Mouse(runtime),
    mouseWheel: new MouseWheel(runtime),
    userData: new UserData(),
    video: new Video(runtime),
  }),
  runsPrograms: true,
  extensions: ['pen', 'music', 'videoSensing'],
  opensOldProjects: true,
  savedAssets: 'as asked',
  highlightsSprites: true,
  withoutEdits: [],
}
