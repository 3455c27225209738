/*
 * Describes the hats that start scripts on events and the blocks that send broadcasts, and holds
 * the key list that sensing.ts also offers.
 */
import { dropdown, input, menuOf, number, options, rowsOf, variable } from './row'

const row = rowsOf('event')
const menu = menuOf('event')

/**
 * These 36 read as they are stored and need no message ids, whereas "up arrow" in `keys` gets
 * KEY_UP_ARROW.
 */
const letters = [...'abcdefghijklmnopqrstuvwxyz0123456789'].map(key => ({ text: key, value: key }))

/** The keys that a program can ask for. */
export const keys = [
  ...options('KEY', 'space', 'enter', 'up arrow', 'down arrow', 'right arrow', 'left arrow', 'any'),
  ...letters,
]

/**
 * The broadcast hat has BROADCAST_OPTION on the block itself. The two sending blocks hold it in a
 * shadow menu, so a reporter can take its place.
 */
export const eventRows = [
  row('event_whenflagclicked', 'hat'),
  row('event_whenkeypressed', 'hat', dropdown('KEY_OPTION', keys)),
  row('event_whenthisspriteclicked', 'hat'),
  row('event_whenstageclicked', 'hat'),
  row('event_whenbackdropswitchesto', 'hat', { field: 'BACKDROP', kind: 'dropdown', list: 'backdrops' }),
  row(
    'event_whengreaterthan',
    'hat',
    dropdown('WHENGREATERTHANMENU', options('EVENT_WHENGREATERTHAN', 'LOUDNESS', 'TIMER')),
    number('VALUE', 10),
  ),
  row('event_whenbroadcastreceived', 'hat', variable('BROADCAST_OPTION', 'broadcast_msg')),
  row('event_broadcast', 'stack', input('BROADCAST_INPUT', 'event_broadcast_menu')),
  row('event_broadcastandwait', 'stack', input('BROADCAST_INPUT', 'event_broadcast_menu')),

  menu('event_broadcast_menu', variable('BROADCAST_OPTION', 'broadcast_msg')),
] as const
