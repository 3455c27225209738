/*
 * Hands the workspace and the code of the block categories to a Sketch, a new one each time
 * because it gathers state while it writes.
 */
import type { Workspace } from 'blockly/core'
import { controlCode } from './control'
import { Sketch } from './generator'
import { operatorCode, valueCode } from './operators'
import { robotCode } from './robot'
import { variableCode } from './variables'

const categories = [controlCode, operatorCode, valueCode, variableCode, robotCode]

/** The program text of the blocks in a workspace. */
export function makeSketch(workspace: Workspace): string {
  return new Sketch(workspace, categories).write()
}
