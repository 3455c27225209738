/*
 * Holds one table of colours and sizes for drawing blocks and their workspace, and turns a block
 * category into its three colours. Entries that are sets of three belong to categories, while
 * plain strings and numbers style the interface. The mapped type separates the two by the type of
 * the value, so a new entry joins one side by its shape alone. The lookup function evens out both
 * forms, and the last object overrides part of the interface entries for the dark area.
 */
import type { Category } from '#common/blocks/row'

/**
 * A set that is joined into a style name needs all three, and its primary must begin with `#`: the
 * renderer tells such a name by that sign and splits it at the slashes, and otherwise looks the
 * name up as an ordinary style.
 */
export interface ColourSet {
  readonly primary: string
  readonly secondary: string
  readonly tertiary: string
}

/** A block takes the three colours of its category: its own, that of its menus, and that of its outline. */
export const Colours = {
  motion: { primary: '#0089ff', secondary: '#097bde', tertiary: '#0060b2' },
  looks: { primary: '#b937ef', secondary: '#942cbf', tertiary: '#8126a7' },
  sounds: { primary: '#d856a2', secondary: '#ad4582', tertiary: '#973c71' },
  control: { primary: '#12b39e', secondary: '#17988a', tertiary: '#17988a' },
  event: { primary: '#05b52e', secondary: '#049125', tertiary: '#037e20' },
  sensing: { primary: '#ea8712', secondary: '#bb6c0e', tertiary: '#a35e0d' },
  pen: { primary: '#dc301e', secondary: '#0DA57A', tertiary: '#0B8E69' },
  operators: { primary: '#debf45', secondary: '#6d7532', tertiary: '#6d7532' },
  location: { primary: '#ff815f', secondary: '#debf45', tertiary: '#a35e0d' },
  rovik: { primary: '#ff815f', secondary: '#debf45', tertiary: '#a35e0d' },
  data: { primary: '#a99942', secondary: '#6d7532', tertiary: '#6d7532' },
  data_lists: { primary: '#a99942', secondary: '#6d7532', tertiary: '#6d7532' },
  cloud_data: { primary: '#a99942', secondary: '#6d7532', tertiary: '#6d7532' },
  cloud_data_lists: { primary: '#a99942', secondary: '#6d7532', tertiary: '#6d7532' },
  more: { primary: '#78cc56', secondary: '#58b135', tertiary: '#3b7623' },

  // Some of these change nothing, such as `numPad…` and `stackGlowSize`: the table is kept whole.
  text: '#575E75',
  workspace: '#F9F9F9',
  toolboxHover: '#4C97FF',
  toolboxSelected: '#000000',
  toolboxText: '#BDBDBF',
  toolbox: '#292A38',
  flyout: '#F9F9F9',
  scrollbar: '#CECDCE',
  scrollbarHover: '#CECDCE',
  textField: '#FFFFFF',
  insertionMarker: '#000000',
  insertionMarkerOpacity: 0.2,
  dragShadowOpacity: 0.3,
  stackGlow: '#FFF200',
  stackGlowSize: 4,
  stackGlowOpacity: 1,
  replacementGlow: '#FFFFFF',
  replacementGlowSize: 2,
  replacementGlowOpacity: 1,
  colourPickerStroke: '#FFFFFF',
  fieldShadow: 'rgba(0,0,0,0.1)',
  dropDownShadow: 'rgba(0, 0, 0, .3)',
  numPadBackground: '#547AB2',
  numPadBorder: '#435F91',
  numPadActiveBackground: '#435F91',
  numPadText: '#FFFFFF',
  valueReportBackground: '#FFFFFF',
  valueReportBorder: '#AAAAAA',
} as const

/** The interface colours that a workspace may replace. */
export type InterfaceColours = {
  /**
   * A key whose value is an object maps to `never` and drops out, so `motion` goes and `text`
   * stays. The literal types from `as const` are widened, or `insertionMarkerOpacity` would accept
   * nothing but 0.2.
   */
  [K in keyof typeof Colours as (typeof Colours)[K] extends string | number
    ? K
    : never]: (typeof Colours)[K] extends number ? number : string
}

/**
 * A category may name a single colour, which then serves for all three: `textField` gives
 * `#FFFFFF` three times. Otherwise the table's own object comes back, not a copy.
 */
export function coloursOf(category: Category): ColourSet {
  const set = Colours[category]
  return typeof set === 'string' ? { primary: set, secondary: set, tertiary: set } : set
}

/** The dark blocks area of the IDE. */
export const workspaceColours: Partial<InterfaceColours> = {
  workspace: 'rgba(54, 58, 112, 1)',
  flyout: '#333333',
  toolbox: '#292A38',
  toolboxSelected: '#000000',
  scrollbar: '#CECDCE',
  scrollbarHover: '#CECDCE',
  insertionMarker: '#7A7A7A',
  insertionMarkerOpacity: 0.53,
  fieldShadow: 'rgba(255, 255, 255, 0.3)',
  dragShadowOpacity: 0.6,
}
