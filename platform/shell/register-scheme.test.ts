import { expect, test } from 'vitest'
import { desktopEntry, registryEntries } from './register-scheme'

const handler = { scheme: 'school', title: 'School', command: ['/opt/my $chool/node', '/opt/100%/main.js'] }

test('systems start the program with the address as one argument', () => {
  expect(desktopEntry(handler)).toContain('\nExec="/opt/my \\$chool/node" "/opt/100%%/main.js" %u\n')
  expect(registryEntries(handler)['school\\shell\\open\\command\\']).toBe(
    '"/opt/my $chool/node" "/opt/100%/main.js" "%1"',
  )
})
