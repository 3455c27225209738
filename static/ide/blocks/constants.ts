/** The named constants that screens read from the block library. */
export const constants = {
  DRAG_RADIUS: 3,
  FLYOUT_DRAG_RADIUS: 10,
  SNAP_RADIUS: 48,
  CONNECTING_SNAP_RADIUS: 68,
  CURRENT_CONNECTION_PREFERENCE: 20,
  BUMP_DELAY: 0,
  COLLAPSE_CHARS: 30,
  LONGPRESS: 750,
  LINE_SCROLL_MULTIPLIER: 15,
  SOUND_LIMIT: 100,
  DRAG_STACK: true,
  HSV_SATURATION: 0.45,
  HSV_VALUE: 0.65,
  SPRITE: { width: 96, height: 124, url: 'sprites.png' },
  SVG_NS: 'http://www.w3.org/2000/svg',
  HTML_NS: 'http://www.w3.org/1999/xhtml',

  INPUT_VALUE: 1,
  OUTPUT_VALUE: 2,
  NEXT_STATEMENT: 3,
  PREVIOUS_STATEMENT: 4,
  DUMMY_INPUT: 5,
  OPPOSITE_TYPE: [0, 2, 1, 4, 3],

  ALIGN_LEFT: -1,
  ALIGN_CENTRE: 0,
  ALIGN_RIGHT: 1,

  DRAG_NONE: 0,
  DRAG_STICKY: 1,
  DRAG_BEGIN: 1,
  DRAG_FREE: 2,

  TOOLBOX_AT_TOP: 0,
  TOOLBOX_AT_BOTTOM: 1,
  TOOLBOX_AT_LEFT: 2,
  TOOLBOX_AT_RIGHT: 3,

  OUTPUT_SHAPE_HEXAGONAL: 1,
  OUTPUT_SHAPE_ROUND: 2,
  OUTPUT_SHAPE_SQUARE: 3,

  DELETE_AREA_NONE: null,
  DELETE_AREA_TRASH: 1,
  DELETE_AREA_TOOLBOX: 2,

  VARIABLE_CATEGORY_NAME: 'VARIABLE',
  PROCEDURE_CATEGORY_NAME: 'PROCEDURE',
  RENAME_VARIABLE_ID: 'RENAME_VARIABLE_ID',
  DELETE_VARIABLE_ID: 'DELETE_VARIABLE_ID',
  NEW_BROADCAST_MESSAGE_ID: 'NEW_BROADCAST_MESSAGE_ID',
  PROCEDURES_DEFINITION_BLOCK_TYPE: 'procedures_definition',
  PROCEDURES_PROTOTYPE_BLOCK_TYPE: 'procedures_prototype',
  PROCEDURES_CALL_BLOCK_TYPE: 'procedures_call',

  SCALAR_VARIABLE_TYPE: '',
  LIST_VARIABLE_TYPE: 'list',
  BROADCAST_MESSAGE_VARIABLE_TYPE: 'broadcast_msg',
  CLOUD_VARIABLE_TYPE: 'cloud_variable',
  CLOUD_LIST_VARIABLE_TYPE: 'cloud_list',

  /** Whether the device of an extension is connected. */
  StatusButtonState: { READY: 'ready', NOT_READY: 'not ready' },
} as const

/**
 * The values of the table and not its keys: `'ready' | 'not ready'`, so `'READY'` does not pass.
 * The inner `keyof` yields the two keys, and indexing with them yields what they hold. This rests
 * on the `as const` of the whole table, without which both values would widen to `string` and
 * every text would be accepted. A state added there joins the type by itself. The type is gone at
 * run time, so a status that arrives as plain text has to be compared with the values themselves.
 */
export type ExtensionStatus = (typeof constants.StatusButtonState)[keyof typeof constants.StatusButtonState]
