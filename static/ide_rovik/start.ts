/*
 * Starts the IDE for the robot; the storage module is imported first, so it runs before the
 * others.
 */
import '#common/forgiving-storage'
import { startIde } from '#ide/gui/start/start-ide'
import { robotIde } from './robot-ide'

startIde(robotIde)
