// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { localDeployment } from '#common/deployment'
import { isKeptFile } from './files'

/**
 * These settings name seven places, of which keptFolders keeps six. The site's bare host is
 * dropped because it has no path and belongs to the school, while the content folder on the API
 * host stays because it has a path.
 */
const severalHosts = {
  ...localDeployment,
  apiOrigin: 'https://api.school',
  siteOrigin: 'https://www.school',
  messagingOrigin: 'https://im.school',
  storageOrigin: 'https://store.school/class',
  contentHosts: [
    { content: 'https://files.school', storage: 'https://www.school' },
    { content: 'https://api.school/content/', storage: 'http://old.school' },
  ],
}

// The climbing addresses fail in two ways. The URL parser itself resolves "%2e%2e" and
// backslashes, so the path no longer starts with a kept folder; "..%2f..%2f" survives parsing and
// is found only after decoding.
test.each([
  ['https://im.school/messaging/files/5.mp3', true],
  ['https://api.school/messaging/files/5.mp3', true],
  ['https://store.school/class/5.mp3', true],
  ['https://files.school/a/5.png?x=1', true],
  ['https://api.school/content/5.png', true],
  ['http://old.school/5.png', true],
  // As a server behind a secure site names itself.
  ['http://im.school/messaging/files/5.mp3', true],
  ['http://im.school:8080/messaging/files/5.mp3', false],
  ['http://im.school/messaging/files/%2e%2e/%2e%2e/v1/logout', false],
  ['http://im.school.example/messaging/files/5.mp3', false],
  // A folder's name is no beginning of another's.
  ['https://store.school/classes/5.mp3', false],
  ['https://files.school.example/5.png', false],
  ['https://files.school@example.com/5.png', false],
  // Requests at the school's own hosts, whatever leads there.
  ['https://www.school/logout', false],
  ['https://api.school/v1/logout', false],
  ['https://api.school/messaging/files/../../v1/logout', false],
  ['https://api.school/messaging/files/%2e%2E/%2e%2e/v1/logout', false],
  ['https://api.school/messaging/files/..%2f..%2fv1/logout', false],
  ['https://api.school/messaging/files\\..\\..\\v1/logout', false],
  // To a page at the same protocol this is a path of its own.
  ['http:old.school/5.png', false],
  ['/v1/logout', false],
  ['', false],
])('%s: kept by a school with several hosts: %s', (address, isKept) => {
  vi.stubGlobal('tavomiDeployment', severalHosts)
  expect(isKeptFile(address)).toBe(isKept)
})

// With these three settings empty, the upload folder at the API host is the one place left.
test('a setting without a value allows nothing', () => {
  const nothing = { messagingOrigin: '', storageOrigin: '', contentHosts: [] }
  vi.stubGlobal('tavomiDeployment', { ...severalHosts, ...nothing })
  // The first address is relative and resolves against the page, so it would pass if an empty
  // origin stood for the page's own. The second is on a host that the full settings do keep.
  for (const address of ['/messaging/files/5.png', 'https://files.school/5.png'])
    expect(isKeptFile(address)).toBe(false)
})
