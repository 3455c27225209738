/*
 * Loads the storage module first, then starts the IDE with `webIde`.
 */
import '#common/forgiving-storage'
import { startIde } from './gui/start/start-ide'
import { webIde } from './gui/web-ide'

startIde(webIde)
