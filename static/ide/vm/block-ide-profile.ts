/*
 * Bundles the block packages, the devices and the settings of the block IDE into one constant. The
 * packages are given as classes, so nothing is created on import; `BlockRegistry` constructs them
 * with the runtime, in the order listed here. Where two packages bring the same opcode, the later
 * one wins.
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
    control: ControlBlocks,
    event: EventBlocks,
    looks: LooksBlocks,
    motion: MotionBlocks,
    operators: OperatorBlocks,
    sound: SoundBlocks,
    sensing: SensingBlocks,
    location: LocationBlocks,
    data: DataBlocks,
    cloudData: CloudDataBlocks,
    procedures: ProcedureBlocks,
  },
  // A function instead of a finished object, so each call makes fresh devices tied to the runtime
  // it receives. The clock and the user data are made without it.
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
