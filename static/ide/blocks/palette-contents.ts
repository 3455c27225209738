/*
 * Puts together the toolbox XML for the stage or for a sprite. Each category is first described as
 * plain data, with small helpers choosing the items by target and giving ids to reporters and
 * shadows. `categoryXml` then turns the descriptions into text, and `toolboxXml` joins them with
 * separators between. XML of extensions is passed through as it comes, at fixed places. Nothing is
 * kept between calls, so another target needs a new call.
 */
import { messageText } from './messages'
import {
  categoryXml,
  type PaletteBlock,
  type PaletteCategory,
  type PaletteItem,
  sep,
  separator,
  toolboxXml,
} from './palette-xml'

/**
 * Shared by the categories except common and location, which bring their own.
 */
const secondaryColour = '#2d305d'

/** The page runs inside the tablet app, which has no camera to sense with. */
const inTabletApp = () => /iPad/.test(globalThis.navigator?.userAgent ?? '')

/**
 * The palette of the edited target. The ids of reporters are those of their monitors; the shadows with ids show the
 * sprite's position.
 */
export function makeToolboxXml(
  isStage: boolean,
  targetId?: string,
  extraCategoryXml?: string,
  extraSoundXml?: string,
  extraSensingXml?: string,
): string {
  // `stage` and `sprite` are spread into the item lists: the one that does not fit the target adds
  // nothing. Gaps written outside them stay for both, which is why two gaps can meet.
  const stage = (...items: PaletteItem[]) => (isStage ? items : [])
  const sprite = (...items: PaletteItem[]) => (isStage ? [] : items)
  // The id is the opcode after its first underscore, behind the target's id: "motion_xposition"
  // for target "s1" becomes "s1_xposition". Without a target the block gets no id at all, rather
  // than one beginning with "undefined".
  const own = (type: string, id = type.slice(type.indexOf('_') + 1)): PaletteBlock =>
    targetId ? { type, id: `${targetId}_${id}` } : { type }
  // Names the shadows in the inputs X and Y. An axis without an id is left out entirely, so
  // `motion_sety` passes undefined for x and has only Y.
  const position = (type: string, x?: string, y?: string): PaletteBlock => ({
    type,
    inputs: { ...(x && { X: { id: x } }), ...(y && { Y: { id: y } }) },
  })
  // Brings its own gap in front, so a missing or empty text leaves no stray gap behind.
  const extra = (xml?: string): PaletteItem[] => (xml ? [sep, { xml }] : [])

  // The glide block stands in motion as well, there with "glidex" and "glidey". The ids "glide1x"
  // and "glide1y" keep the shadows of the two apart.
  const common: PaletteCategory = {
    name: '%{BKY_CATEGORY_COMMON}',
    id: 'common',
    colour: '#ffffff',
    secondaryColour: '#eeeeee',
    items: [
      'event_whenflagclicked',
      isStage ? 'event_whenstageclicked' : 'event_whenthisspriteclicked',
      sep,
      'control_wait',
      { type: 'control_forever', id: 'forever' },
      sep,
      ...sprite(
        'motion_movesteps',
        'motion_turnright',
        'motion_turnleft',
        'motion_goto',
        'motion_glidemovesteps',
        position('motion_glidesecstoxy', 'glide1x', 'glide1y'),
      ),
      sep,
      ...stage('looks_switchbackdropto', 'looks_nextbackdrop'),
      ...sprite(own('looks_switchcostumeto'), 'looks_nextcostume'),
      sep,
    ],
  }

  // Only the block for clicks depends on the target; the others are the same for stage and sprite.
  const events: PaletteCategory = {
    name: '%{BKY_CATEGORY_EVENTS}',
    id: 'events',
    colour: '#05b52e',
    secondaryColour,
    items: [
      'event_whenflagclicked',
      'event_whenkeypressed',
      isStage ? 'event_whenstageclicked' : 'event_whenthisspriteclicked',
      'event_whenbackdropswitchesto',
      sep,
      'event_whengreaterthan',
      sep,
      'event_whenbroadcastreceived',
      'event_broadcast',
      'event_broadcastandwait',
      sep,
    ],
  }

  // The stage can create clones of others, but the blocks for starting as a clone and deleting it
  // are left to sprites.
  const control: PaletteCategory = {
    name: '%{BKY_CATEGORY_CONTROL}',
    id: 'control',
    colour: '#12b39e',
    secondaryColour,
    items: [
      'control_wait',
      sep,
      'control_repeat',
      { type: 'control_forever', id: 'forever' },
      sep,
      'control_if',
      'control_if_else',
      { type: 'control_wait_until', id: 'wait_until' },
      { type: 'control_repeat_until', id: 'repeat_until' },
      sep,
      'control_stop',
      sep,
      ...sprite('control_start_as_clone'),
      'control_create_clone_of',
      ...sprite('control_delete_this_clone'),
      sep,
    ],
  }

  // For the stage only a label and the closing gap remain. The label's text is looked up right
  // here, unlike the category's name, which goes out as a message reference. XML made before a
  // change of locale therefore keeps the old label.
  const motion: PaletteCategory = {
    name: '%{BKY_CATEGORY_MOTION}',
    id: 'motion',
    colour: '#0089ff',
    secondaryColour,
    items: [
      ...stage({ label: messageText('MOTION_STAGE_SELECTED') }),
      ...sprite(
        'motion_movesteps',
        'motion_turnright',
        'motion_turnleft',
        sep,
        'motion_goto',
        position('motion_gotoxy', 'movex', 'movey'),
        'motion_glidemovesteps',
        'motion_glidedirection',
        { type: 'motion_glideto', id: 'motion_glideto' },
        position('motion_glidesecstoxy', 'glidex', 'glidey'),
        sep,
        'motion_pointindirection',
        'motion_pointtowards',
        sep,
        'motion_changexby',
        position('motion_setx', 'setx'),
        'motion_changeyby',
        position('motion_sety', undefined, 'sety'),
        sep,
        'motion_ifonedgebounce',
        sep,
        'motion_setrotationstyle',
        sep,
        own('motion_xposition'),
        own('motion_yposition'),
        own('motion_direction'),
      ),
      sep,
    ],
  }

  // Costume number and size belong to one sprite and carry its id, as in "s1_size". The backdrop
  // reporter has the plain id "backdropnumbername" for every target. It stands between two sprite
  // parts, so that the size follows it.
  const looks: PaletteCategory = {
    name: '%{BKY_CATEGORY_LOOKS}',
    id: 'looks',
    colour: '#b937ef',
    secondaryColour,
    items: [
      ...stage(
        'looks_subtitleforsecs',
        'looks_subtitle',
        'looks_subtitle2hide',
        sep,
        'looks_switchbackdropto',
        'looks_switchbackdroptoandwait',
        'looks_nextbackdrop',
      ),
      ...sprite(
        'looks_sayforsecs',
        'looks_say',
        'looks_thinkforsecs',
        'looks_think',
        sep,
        own('looks_switchcostumeto'),
        'looks_nextcostume',
        'looks_switchbackdropto',
        'looks_nextbackdrop',
        sep,
        { type: 'looks_changewhby', id: 'looks_changewhby' },
        { type: 'looks_setwhto', id: 'looks_setwhto' },
      ),
      sep,
      'looks_changeeffectby',
      'looks_seteffectto',
      'looks_cleargraphiceffects',
      sep,
      ...sprite(
        'looks_show',
        'looks_hide',
        sep,
        'looks_gotofrontback',
        'looks_goforwardbackwardlayers',
        own('looks_costumenumbername'),
      ),
      { type: 'looks_backdropnumbername', id: 'backdropnumbername' },
      ...sprite(own('looks_size')),
      sep,
    ],
  }

  // These two blocks pass their whole opcode as id, giving "s1_sound_play" where the default would
  // give "s1_play". The volume has the same id for every target. Extension blocks come after it,
  // before the closing gap.
  const sound: PaletteCategory = {
    name: '%{BKY_CATEGORY_SOUND}',
    id: 'sound',
    colour: '#e22f98',
    secondaryColour,
    items: [
      own('sound_playuntildone', 'sound_playuntildone'),
      own('sound_play', 'sound_play'),
      'sound_stopallsounds4target',
      'sound_stopallsounds',
      sep,
      'sound_changeeffectby',
      'sound_seteffectto',
      'sound_cleareffects',
      sep,
      'sound_changevolumeby',
      'sound_setvolumeto',
      { type: 'sound_volume', id: 'volume' },
      ...extra(extraSoundXml),
      sep,
    ],
  }

  // The first sprite part ends with its own gap, so the stage does not begin with one. Blocks of
  // extensions are dropped in the tablet app together with the gap that `extra` would add, and the
  // user name is then the last block.
  const sensing: PaletteCategory = {
    name: '%{BKY_CATEGORY_SENSING}',
    id: 'sensing',
    colour: '#f09224',
    secondaryColour,
    items: [
      ...sprite(
        'sensing_spritevisible',
        'sensing_touchingobject',
        'sensing_touchingcolor',
        'sensing_coloristouchingcolor',
        'sensing_distanceto',
        'sensing_directionto',
        sep,
      ),
      { type: 'sensing_askandwait', id: 'askandwait' },
      { type: 'sensing_answer', id: 'answer' },
      sep,
      { type: 'sensing_speech2text', id: 'speech2text' },
      { type: 'sensing_text', id: 'speechtext' },
      sep,
      'sensing_keypressed',
      'sensing_mousedown',
      'sensing_mousex',
      'sensing_mousey',
      ...sprite(sep, { type: 'sensing_setdragmode', id: 'sensing_setdragmode' }, sep),
      sep,
      { type: 'sensing_loudness', id: 'loudness' },
      sep,
      { type: 'sensing_timer', id: 'timer' },
      'sensing_resettimer',
      sep,
      { type: 'sensing_of', id: 'of', inputs: { OBJECT: { id: 'sensing_of_object_menu' } } },
      sep,
      { type: 'sensing_current', id: 'current' },
      'sensing_dayssince2000',
      sep,
      { type: 'sensing_username', id: 'username' },
      ...extra(inTabletApp() ? undefined : extraSensingXml),
      sep,
    ],
  }

  // Nothing here depends on the target.
  const operators: PaletteCategory = {
    name: '%{BKY_CATEGORY_OPERATORS}',
    id: 'operators',
    colour: '#DEBF45',
    secondaryColour,
    items: [
      'operator_arith',
      sep,
      'operator_random',
      sep,
      'operator_compare',
      sep,
      'operator_and',
      'operator_or',
      'operator_not',
      sep,
      'operator_join',
      'operator_letter_of',
      'operator_length',
      { type: 'operator_contains', id: 'operator_contains' },
      sep,
      'operator_mod',
      'operator_round',
      sep,
      'operator_mathop',
      sep,
      'operator_power',
      sep,
    ],
  }

  // Setting a point is the one block here that the stage lacks.
  const location: PaletteCategory = {
    name: '%{BKY_CATEGORY_LOCATION}',
    id: 'location',
    colour: '#ff815f',
    secondaryColour: '#debf45',
    items: [
      'location_whenlocationsuc',
      'location_whenlocationerr',
      'location_startlocation',
      'location_getlocationinfo',
      sep,
      'location_setscale',
      ...sprite('location_set_point'),
      'location_inputtransformation',
      sep,
    ],
  }

  // Has no items of its own: `custom` is the key by which the palette asks `contentsOf` in
  // library.ts for them. There, a key other than that of the procedures yields the variables.
  const variables: PaletteCategory = {
    name: '%{BKY_CATEGORY_VARIABLES}',
    id: 'variables',
    colour: '#a99942',
    secondaryColour,
    custom: 'VARIABLE',
  }

  // Filled by key like the variables, so its blocks are not part of this XML.
  const myBlocks: PaletteCategory = {
    name: '%{BKY_CATEGORY_MYBLOCKS}',
    id: 'myBlocks',
    colour: '#78cc56',
    secondaryColour,
    custom: 'PROCEDURE',
  }

  // The extension category is finished XML already and skips `categoryXml`. Its place is fixed
  // between sound and sensing; the test for extensions relies on this order.
  const categories = [
    ...[common, events, control, motion, looks, sound].map(category => categoryXml(category)),
    ...(extraCategoryXml ? [extraCategoryXml] : []),
    ...[sensing, operators, location, variables, myBlocks].map(category => categoryXml(category)),
  ]
  // A separator goes before each entry but the first: eleven categories get ten. The extension
  // text counts as one entry, even if it should hold several categories.
  return toolboxXml(categories.flatMap((category, index) => (index ? [separator, category] : [category])))
}
