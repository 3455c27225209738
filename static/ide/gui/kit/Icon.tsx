/*
 * Draws line icons as inline SVG, picked by name from one table. The table holds only shapes,
 * built once when the module loads and used again for each drawing. `Icon` wraps the chosen shape
 * in an `svg` element that sets colour, stroke width and line ends, and the shapes inherit these.
 * The type of permitted names comes from the table's keys, so a new entry is at once usable
 * everywhere and needs no second list.
 */
import type { ReactNode } from 'react'

/** Drawn with round strokes in a box of 24 by 24. */
const icons = {
  back: <path d="M9 5.500 4.500 10 9 14.500M4.500 10H14a5 5 0 0 1 0 10h-4" />,
  backspace: (
    <>
      <path d="M9 5h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H9l-6-7z" />
      <path d="m11.5 9.5 5 5m0-5-5 5" />
    </>
  ),
  backward: (
    <>
      <rect x="4" y="4" width="11" height="11" rx="2" />
      <path d="M18.500 9v9.500H9" />
      <path d="m11.500 16-2.500 2.500 2.500 2.500" />
    </>
  ),
  brush: (
    <>
      <path d="M20 4c-4.500 1.500-8 5-10.500 9l2.500 2.500C16 13 19 9 20 4z" />
      <path d="M9.500 13.500c-2.500 0-3.500 1.500-3.500 3.500 0 1.500-1 2.500-2 3 4 .5 7.500-.5 7.500-4.500" />
    </>
  ),
  bucket: (
    <>
      <path d="m10.500 4 8 8-6.300 6.300a2 2 0 0 1-2.800 0l-5.200-5.200a2 2 0 0 1 0-2.800zM3.800 12h14.700" />
      <path d="M20.500 15.500c1 1.400 1.500 2.200 1.500 3a1.500 1.500 0 0 1-3 0c0-.8.5-1.600 1.500-3z" />
    </>
  ),
  camera: (
    <>
      <path d="M4 8h3.500L9 5.500h6L16.500 8H20a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V9a1 1 0 0 1 1-1z" />
      <circle cx="12" cy="13" r="3.500" />
    </>
  ),
  check: <path d="m5 12.5 4.5 4.5L19 7.5" />,
  close: <path d="m6 6 12 12M18 6 6 18" />,
  code: (
    <>
      <path d="M4 5.5h4c0 2 3.5 2 3.5 0H20v5H4z" />
      <path d="M4 13.500h4c0 2 3.5 2 3.5 0H16v5H4z" />
    </>
  ),
  copy: (
    <>
      <rect x="8.5" y="8.5" width="11" height="11" rx="2" />
      <path d="M15.500 5.500a1 1 0 0 0-1-1h-9a1 1 0 0 0-1 1v9a1 1 0 0 0 1 1" />
    </>
  ),
  costume: <path d="M9 4c.6 2 5.4 2 6 0l6 3-2 5-3-1v9H8v-9l-3 1-2-5z" />,
  curve: (
    <>
      <path d="M4 18C6 6 18 6 20 18" />
      <circle cx="12" cy="9" r="2" fill="currentColor" />
    </>
  ),
  download: <path d="M12 4v11m-4.5-4L12 15.5 16.5 11M5 20h14" />,
  echo: (
    <>
      <circle cx="5.500" cy="12" r="2" />
      <path d="M10.500 8.500a6 6 0 0 1 0 7M14 6a10 10 0 0 1 0 12M17.500 3.500a14 14 0 0 1 0 17" />
    </>
  ),
  eraser: (
    <path d="m8 19-4-4a1.500 1.500 0 0 1 0-2l8.500-8.500a1.500 1.500 0 0 1 2 0l5 5a1.500 1.500 0 0 1 0 2L12 19zM8 9l7 7M8 19h12" />
  ),
  eye: (
    <>
      <path d="M2.5 12c5-7.500 14-7.500 19 0-5 7.500-14 7.500-19 0z" />
      <circle cx="12" cy="12" r="2.8" />
    </>
  ),
  eyedropper: (
    <path d="m13 7 4 4M14.500 8.500 6 17l-1.500 3L7.500 18.500 16 10M14 6l2.500-2a1.800 1.800 0 0 1 3.500 3.500L18 10z" />
  ),
  eyeShut: (
    <path d="M2.5 10c5 7 14 7 19 0M4.8 12.8 3 15.5M9.3 15.2 8.500 18.300M14.700 15.200l.8 3.100M19.200 12.800l1.800 2.700" />
  ),
  faster: <path d="M4 6.500v11l7.500-5.500zM12.500 6.500v11l7.500-5.500z" />,
  flip: <path d="M12 4v16M8.500 8 4.500 12l4 4M15.500 8l4 4-4 4" />,
  forbidden: (
    <>
      <circle cx="12" cy="12" r="7.500" />
      <path d="m6.800 6.800 10.400 10.400" />
    </>
  ),
  forward: (
    <>
      <rect x="9" y="9" width="11" height="11" rx="2" />
      <path d="M5.500 15V5.500H15" />
      <path d="M12.500 8 15 5.500 12.500 3" />
    </>
  ),
  group: (
    <>
      <rect x="7" y="7" width="6" height="6" rx="1" />
      <rect x="11" y="11" width="6" height="6" rx="1" />
      <path d="M3.500 7V3.500H7M17 3.500h3.500V7M20.500 17v3.500H17M7 20.500H3.500V17" />
    </>
  ),
  image: (
    <>
      <rect x="3.5" y="5" width="17" height="14" rx="2.5" />
      <path d="m4 17 5-5 4 4 2.5-2.500L20 17" />
      <circle cx="15.5" cy="9.5" r="1.2" />
    </>
  ),
  layers: (
    <path d="m12 4 8.500 4.500L12 13 3.500 8.500zM3.500 12.500 12 17l8.500-4.500M3.500 16.500 12 21l8.500-4.500" />
  ),
  library: (
    <>
      <rect x="4" y="4" width="7" height="7" rx="1.500" />
      <rect x="13" y="4" width="7" height="7" rx="1.500" />
      <rect x="4" y="13" width="7" height="7" rx="1.500" />
      <path d="M16.500 13.500v6m-3-3h6" />
    </>
  ),
  line: <path d="M5 19 19 5" />,
  lock: (
    <>
      <rect x="5" y="11" width="14" height="9" rx="2.5" />
      <path d="M8 11V8a4 4 0 0 1 8 0v3" />
    </>
  ),
  louder: <path d="M4 9.500h3.500L12 5.500v13l-4.5-4H4zM15 12h6M18 9v6" />,
  microphone: (
    <>
      <rect x="9" y="3.500" width="6" height="11" rx="3" />
      <path d="M5.500 11.500a6.500 6.500 0 0 0 13 0M12 18v3" />
    </>
  ),
  oval: <circle cx="12" cy="12" r="8" />,
  paste: (
    <>
      <rect x="5" y="5.500" width="14" height="15" rx="2" />
      <path d="M9 5.500V3.500h6v2M12 10v6m-3-3h6" />
    </>
  ),
  pencil: <path d="m5 19 1-4L16 5l3 3L9 18zM13.5 7.5l3 3" />,
  person: (
    <>
      <circle cx="12" cy="8" r="4" />
      <path d="M4.500 20c.5-4 3.500-6 7.500-6s7 2 7.500 6" />
    </>
  ),
  play: <path d="M8 5.500v13l10.500-6.500z" />,
  plus: <path d="M12 5v14M5 12h14" />,
  pointer: <path d="M6 3.500 19 12l-6 1.500L9.500 19z" />,
  publish: <path d="m4 11 16-7-5 16-4-6zM11 14l9-10" />,
  rectangle: <rect x="4" y="5.500" width="16" height="13" rx="1" />,
  redo: <path d="M15 5.500 19.500 10 15 14.500M19.500 10H10a5 5 0 0 0 0 10h4" />,
  reshape: (
    <>
      <path d="M6.500 16C8 8 16 8 17.500 16" />
      <rect x="3.500" y="16" width="5" height="5" rx="1" />
      <rect x="15.500" y="16" width="5" height="5" rx="1" />
      <path d="M5 6.500h14" />
      <circle cx="12" cy="6.500" r="2" fill="currentColor" />
    </>
  ),
  reverse: <path d="M20 8.500H5M9 4.500l-4 4 4 4M20 16.500h-9" />,
  robot: (
    <>
      <rect x="4.500" y="8.500" width="15" height="11.500" rx="3" />
      <path d="M12 8.500V4M9 13v.5M15 13v.5M9.500 16.700h5" />
    </>
  ),
  rotate: <path d="M19.500 12a7.500 7.500 0 1 1-2.600-5.700M19.500 3.500v4.500H15" />,
  save: (
    <>
      <path d="M5 4h11l4 4v10a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V5a1 1 0 0 1 1-1z" />
      <path d="M8 4v5h7V4M8 20v-6h8v6" />
    </>
  ),
  scissors: (
    <>
      <circle cx="6.500" cy="6.500" r="2.500" />
      <circle cx="6.500" cy="17.500" r="2.500" />
      <path d="M8.700 7.800 20 17M8.700 16.200 20 7" />
    </>
  ),
  search: (
    <>
      <circle cx="10.5" cy="10.5" r="6" />
      <path d="m15 15 5 5" />
    </>
  ),
  share: (
    <>
      <circle cx="6" cy="12" r="2.5" />
      <circle cx="17.5" cy="6" r="2.5" />
      <circle cx="17.5" cy="18" r="2.5" />
      <path d="m8.3 10.8 7-3.6M8.3 13.2l7 3.6" />
    </>
  ),
  sharp: (
    <>
      <path d="M4 18 12 8l8 10" />
      <circle cx="12" cy="8" r="2" fill="currentColor" />
    </>
  ),
  slower: (
    <>
      <path d="M2.500 18.500H17c2.500 0 3.500-1.500 3.500-3.500V9M20.500 9l1-3.500M20.500 9l-2.500-2.500" />
      <circle cx="10.500" cy="12.500" r="6" />
      <circle cx="10.500" cy="12.500" r="2" />
    </>
  ),
  softer: <path d="M4 9.500h3.500L12 5.500v13l-4.5-4H4zM15 12h6" />,
  sound: (
    <>
      <path d="M4 9.500h3.500L12 5.500v13l-4.5-4H4z" />
      <path d="M15.5 9c1.5 1.8 1.5 4.2 0 6m2.7-8.500c3 3.4 3 7.6 0 11" />
    </>
  ),
  star: <path d="m12 4 2.5 5.1 5.5.8-4 3.9.9 5.5-4.9-2.6-4.9 2.6.9-5.5-4-3.9 5.5-.8z" />,
  stop: <rect x="6.5" y="6.5" width="11" height="11" rx="2" />,
  text: <path d="M5 7V4.500h14V7M12 4.500v15M9 19.500h6" />,
  toBack: <path d="M12 4v11.500m-4.500-4.500 4.500 4.500 4.500-4.500M4.500 20h15" />,
  toFront: <path d="M12 20V8.500M7.500 13 12 8.500l4.500 4.500M4.500 4h15" />,
  trash: <path d="M4.500 7h15M9.500 7V4.500h5V7M6.500 7l1 12.500h9l1-12.500M10.500 11v5m3-5v5" />,
  ungroup: (
    <>
      <rect x="3.500" y="3.500" width="8" height="8" rx="1" />
      <rect x="12.500" y="12.500" width="8" height="8" rx="1" />
    </>
  ),
  upload: <path d="M12 15.500V4.500M7.500 9 12 4.500 16.500 9M5 20h14" />,
  wholePage: <path d="M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5" />,
  zoomIn: (
    <path d="M16 16l4.500 4.500M10.500 7.500v6m-3-3h6M4 10.500a6.500 6.500 0 1 0 13 0 6.500 6.500 0 1 0-13 0" />
  ),
  zoomOut: (
    <path d="M16 16l4.500 4.500M7.500 10.500h6M4 10.500a6.500 6.500 0 1 0 13 0 6.500 6.500 0 1 0-13 0" />
  ),
} satisfies Record<string, ReactNode>

/**
 * Works because the table is checked with `satisfies`, which tests the values but keeps the exact
 * keys. Were the table annotated as `Record<string, ReactNode>`, this type would be plain `string`
 * and a misspelt name would compile. As it stands, `plus` is accepted and `pluss` is an error, and
 * renaming or removing a key shows up at each typed use, such as `iconName` in `ActionMenuButton`.
 * The check ends with compiling: a name forced in at run time that the table lacks finds
 * `undefined` and gives an empty `svg`.
 */
export type IconName = keyof typeof icons

/**
 * `size` is the width and height in CSS pixels; the shapes keep their coordinates in the box of 24
 * and are scaled as a whole, lines included. At the default of 20 the scale is 20 / 24, so the
 * stroke of 2 comes out about 1.7 pixels wide. The main button of `ActionMenu` asks for 26 and
 * gets about 2.2, the cross in `HeaderBar` for 18 and gets 1.5. Icons of different sizes side by
 * side therefore differ in line weight too.
 */
export function Icon({ name, size = 20 }: { name: IconName; size?: number }) {
  // Hidden from screen readers, so a button that shows nothing but an icon needs a label of its
  // own, as in `ActionMenu`. `currentColor` takes the text colour of the surrounding element, so a
  // style that recolours a button recolours its icon. Without `fill="none"` SVG would fill the
  // shapes black; the few solid dots set their own `fill` against it. Round ends reach half the
  // stroke, one unit, beyond a path: `plus` runs from 5 to 19 and covers 4 to 20. A shape drawn
  // closer than one unit to the edge of the box would be cut off.
  return (
    <svg
      aria-hidden
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {icons[name]}
    </svg>
  )
}
