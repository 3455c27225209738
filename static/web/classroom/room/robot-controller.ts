/*
 * A Scratch class with its own class type, IDE folder and loadFailures.
 */
import { ScratchController } from './scratch-controller'

export class RobotController extends ScratchController {
  override readonly classType = 'rovik'
  override readonly ideFolder = 'ide_rovik'
  override readonly loadFailures = 1
}
