import { $Ajax } from '../shell/server-api'

/**
 * Names a work before it is sent: when the answer to a save is lost, the next try changes this work instead of making a
 * second one. Empty when the service gives no name; the work can be saved without.
 */
export async function newWorkId(): Promise<string> {
  const reply = await $Ajax.GetProjectId({ params: { type: 1 } }).catch(() => undefined)
  return String(reply?.data?.project_id ?? '')
}
