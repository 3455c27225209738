/*
 * Describes the sound blocks; their category is "sounds", but message ids begin with SOUND, since
 * they come from the opcode.
 */
import { dropdown, input, menuOf, number, options, rowsOf } from './row'

const row = rowsOf('sounds')
const menu = menuOf('sounds')

const effects = options('SOUND_EFFECT', 'PITCH', 'PAN')

/**
 * Without a project the menu counts ten sounds from 1 but stores them from 0: the first reads "1"
 * and has the value "0", the last reads "10" and has "9".
 */
export const soundRows = [
  row('sound_playuntildone', 'stack', input('SOUND_MENU', 'sound_sounds_menu')),
  row('sound_play', 'stack', input('SOUND_MENU', 'sound_sounds_menu')),
  row('sound_stopallsounds4target', 'stack'),
  row('sound_stopallsounds', 'stack'),
  row('sound_changeeffectby', 'stack', dropdown('EFFECT', effects), number('VALUE', 10)),
  row('sound_seteffectto', 'stack', dropdown('EFFECT', effects), number('VALUE', 100)),
  row('sound_cleareffects', 'stack'),
  row('sound_changevolumeby', 'stack', number('VOLUME', -10)),
  row('sound_setvolumeto', 'stack', number('VOLUME', 100)),
  { ...row('sound_volume', 'number'), monitor: { id: 'volume', perSprite: false } },

  menu('sound_sounds_menu', {
    field: 'SOUND_MENU',
    kind: 'dropdown',
    list: 'sounds',
    withoutProject: Array.from({ length: 10 }, (_, index) => ({ text: `${index + 1}`, value: `${index}` })),
  }),
] as const
