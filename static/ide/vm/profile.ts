import type { BlockPackageClass } from './block-package'
import type { Clock } from './devices/clock'
import type { Keyboard } from './devices/keyboard'
import type { Mouse } from './devices/mouse'
import type { MouseWheel } from './devices/mouse-wheel'
import type { UserData } from './devices/user-data'
import type { Video } from './devices/video'
import type { Runtime } from './runtime'
import type { VirtualMachine } from './virtual-machine'

/** The devices that programs read and the screens feed. An IDE has those that its blocks need. */
export interface Devices {
  clock?: Clock
  keyboard?: Keyboard
  mouse?: Mouse
  mouseWheel?: MouseWheel
  userData?: UserData
  video?: Video
}

/** What one kind of IDE makes of the program model. */
export interface Profile {
  /** Block packages by key, in the order in which they are registered; a later one wins an opcode. */
  packages: Record<string, BlockPackageClass>
  devices(runtime: Runtime): Devices
  /** False: programs are only edited here, and nothing ever runs. */
  runsPrograms: boolean
  /** Extensions whose blocks a project may hold. A project with others is refused. With "any" none is ever fetched. */
  extensions: readonly string[] | 'any'
  /** Projects and sprites of the older form open too. */
  opensOldProjects: boolean
  /** What saved projects hold: the assets that the save options ask for, or always all costumes and no sounds. */
  savedAssets: 'as asked' | 'costumes'
  /** Screens are told which sprite to highlight when another one is edited. */
  highlightsSprites: boolean
  /** Editing operations of the virtual machine that do nothing here. */
  withoutEdits: readonly (keyof VirtualMachine)[]
}
