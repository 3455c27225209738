/*
 * Loads the storage module first, then starts the IDE with `blockIde`.
 */
import '#common/forgiving-storage'
import { blockIde } from './gui/block-ide'
import { startIde } from './gui/start/start-ide'

startIde(blockIde)
