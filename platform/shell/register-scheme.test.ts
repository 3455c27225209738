import { expect, test } from 'vitest'
import { desktopEntry } from './register-scheme'

const handler = { scheme: 'school', title: 'School', command: ['/opt/my $chool/node', '/opt/100%/main.js'] }

test('a desktop starts the program with the address as one argument', () => {
  expect(desktopEntry(handler)).toContain('\nExec="/opt/my \\$chool/node" "/opt/100%%/main.js" %u\n')
})
