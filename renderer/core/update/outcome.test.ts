/*
 * Checks the table that turns the service's answer into the next step. Each row gives the outcome
 * with no class near and with one near, and is then tried for two special installations.
 */
import { expect, test } from 'vitest'
import { UpgradeKind } from '#common/school/upgrade'
import { type Outcome, outcomeOf } from './outcome'

const { notAvailable, canAvailable, force, useWeb } = UpgradeKind

test.for<[string, number | undefined, Outcome, Outcome]>([
  // answer, no class near, a class near
  ['no update', notAvailable, 'checkFolders', 'checkFolders'],
  ['an optional one', canAvailable, 'ask', 'checkFolders'],
  ['a forced one', force, 'download', 'useWeb'],
  ['the web site', useWeb, 'useWeb', 'useWeb'],
  ['no data', undefined, 'checkFolders', 'checkFolders'],
  ['an unknown answer', 9, 'checkFolders', 'checkFolders'],
])('%s', ([, upgrade, free, near]) => {
  expect(outcomeOf({ upgrade, classNear: false, replaceable: true })).toBe(free)
  expect(outcomeOf({ upgrade, classNear: true, replaceable: true })).toBe(near)
  // Another account's installation waits for that account.
  expect(outcomeOf({ upgrade, classNear: false, replaceable: true, isOthers: true })).toBe(near)
  // Where nothing can be replaced, the exact outcome is left open. It must only be one of the two
  // that neither ask about an update nor download one, even when the answer is a forced one.
  const inClone = outcomeOf({ upgrade, classNear: false, replaceable: false })
  expect(['checkFolders', 'useWeb']).toContain(inClone)
})
