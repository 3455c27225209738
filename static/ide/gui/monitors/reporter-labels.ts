/*
 * Maps a monitored block's opcode to a category, which has its own colour, and to a function that
 * builds the label. The labels are built on demand from the record's parameters and a text lookup
 * passed in by the caller, so this table holds no language itself. Three small factories cover
 * fixed texts, names taken from a parameter, and number-or-name blocks; the current date or time
 * unit has its own function.
 */
import type { MonitorRecord } from '#ide/vm/monitors'

/**
 * The colour table is a Record over this union, so a new category does not compile until it has a
 * colour.
 */
export type Category =
  'data' | 'data_cloud' | 'list' | 'list_cloud' | 'sensing' | 'sound' | 'looks' | 'motion' | 'extension'

/** Behind the value. */
export const categoryColors: Record<Category, string> = {
  data: '#A99942',
  data_cloud: '#A99942',
  list: '#FC662C',
  list_cloud: '#FC662C',
  sensing: '#F09224',
  sound: '#E22F98',
  looks: '#B937EF',
  motion: '#0089FF',
  extension: '#0FBD8C',
}

/** A text of the block library in the page's language, or the fallback. */
export type BlockText = (id: string, fallback: string) => string
type Params = MonitorRecord['params']

interface ReporterLabel {
  category: Category
  label(params: Params, text: BlockText): string
}

/**
 * For blocks whose label does not depend on parameters; the fallback is used when the lookup has
 * no text for the id.
 */
const fixed = (category: Category, id: string, fallback: string): ReporterLabel => ({
  category,
  label: (_params, text) => text(id, fallback),
})

/**
 * The label is the parameter's value and is never translated. The key must match the one in the
 * record: a missing one would be written as the word undefined.
 */
const named = (category: Category, param: string, mark = ''): ReporterLabel => ({
  category,
  label: params => `${mark}${params[param]}`,
})

const numberOrName = (id: string): ReporterLabel => ({
  category: 'looks',
  label({ NUMBER_NAME }, text) {
    // Any value other than 'number' counts as the name.
    const shown =
      NUMBER_NAME === 'number'
        ? text('LOOKS_NUMBERNAME_NUMBER', 'number')
        : text('LOOKS_NUMBERNAME_NAME', 'name')
    // The text carries the place of the choice, so a language can order the words: 'costume %1'
    // becomes 'costume number'.
    return text(id, 'costume %1').replace('%1', shown)
  },
})

/** By the monitored block's opcode, spelled as in project files. */
export const reporterLabels: Record<string, ReporterLabel> = {
  motion_direction: fixed('motion', 'MOTION_DIRECTION', 'direction'),
  motion_xposition: fixed('motion', 'MOTION_XPOSITION', 'x postion'),
  motion_yposition: fixed('motion', 'MOTION_YPOSITION', 'y postion'),
  looks_size: fixed('looks', 'LOOKS_SIZE', 'size'),
  looks_costumenumbername: numberOrName('LOOKS_COSTUMENUMBERNAME'),
  looks_backdropnumbername: numberOrName('LOOKS_BACKDROPNUMBERNAME'),
  looks_backdropname: fixed('looks', 'LOOKS_BACKDROPNAME', 'backdrop name'),
  data_variable: named('data', 'VARIABLE'),
  data_listcontents: named('list', 'LIST'),
  data_variable_cloud: named('data_cloud', 'CLOUD_VARIABLE', '☁'),
  data_listcontents_cloud: named('list_cloud', 'CLOUD_LIST', '☁'),
  data_online_count: named('data_cloud', 'CLOUD_VARIABLE', '☁'),
  sound_volume: fixed('sound', 'SOUND_VOLUME', 'volume'),
  sound_tempo: fixed('sound', 'SOUND_TEMPO', 'tempo'),
  music_getTempo: fixed('sound', 'SOUND_TEMPO', 'tempo'),
  sensing_answer: fixed('sensing', 'SENSING_ANSWER', 'answer'),
  sensing_text: fixed('sensing', 'SENSING_TEXT', 'speechtext'),
  sensing_loudness: fixed('sensing', 'SENSING_LOUDNESS', 'loudness'),
  sensing_username: fixed('sensing', 'SENSING_USERNAME', 'username'),
  sensing_current: {
    category: 'sensing',
    label({ CURRENTMENU }, text) {
      const unit = `${CURRENTMENU}`
      // 'YEAR' looks up SENSING_CURRENT_YEAR and falls back to 'year'.
      const label = text(`SENSING_CURRENT_${unit.toUpperCase()}`, unit.toLowerCase())
      return label === 'dayofweek' ? 'day of week' : label
    },
  },
  sensing_timer: fixed('sensing', 'SENSING_TIMER', 'timer'),
}
