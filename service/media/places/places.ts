/*
 * Holds the scenery of the lessons as SVG text, put together once when the module loads. Small
 * drawings are placed by a spot, helpers build grounds, crowds and frames from them, and the table
 * at the end stacks these into layers. Each layer is a strip 1600 wide that is laid end to end
 * while one walks, so whatever reaches its right edge has to go on at its left edge without a
 * break.
 */
import { placeIcon } from '../../materials/pictures'
import { hills, type Place, round } from './place'

/**
 * What the size means depends on the drawing. Most divide it by the size they were drawn at: 100
 * for a tree, 40 for a flower, 44 for the star. Dots take it as their radius. The star and the
 * whirl also have their middle at the spot, not their lower edge.
 */
type Spot = readonly [x: number, y: number, size: number]

/** Our own simple drawings, each with the middle of its lower edge here. */
export const cloud = ([x, y, size]: Spot, colour = '#fff') =>
  `<path transform="translate(${x} ${y}) scale(${size / 100})" d="M-50 0a17 17 0 0 1 3-34 27 27 0 0 1 50-9 21 21 0 0 1 32 16 14 14 0 0 1 9 27z" fill="${colour}"/>`

/**
 * The fruits sit at four fixed points of the crown and inside the scaled group, so they grow and
 * move with the tree. Without a fruit colour the tree stays bare.
 */
export const tree = ([x, y, size]: Spot, colour = '#5fb55a', fruit?: string) =>
  `<g transform="translate(${x} ${y}) scale(${size / 100})"><path d="M-5 0q3-20 1-42h8q-2 22 1 42z" fill="#a9713f"/><path d="M-30-34a20 20 0 0 1-4-36 27 27 0 0 1 50-20 22 22 0 0 1 20 38 18 18 0 0 1-22 18z" fill="${colour}"/><path d="M-24-66a17 17 0 0 1 18-16" fill="none" stroke="#fff" stroke-opacity=".35" stroke-width="5" stroke-linecap="round"/>${
    fruit
      ? [
          [-22, -52],
          [2, -72],
          [20, -50],
          [-4, -46],
        ]
          .map(([left, top]) => `<circle cx="${left}" cy="${top}" r="5.5" fill="${fruit}"/>`)
          .join('')
      : ''
  }</g>`

/**
 * A petal is first turned around the origin and then lifted to the head at -26, because SVG
 * applies the last transform first. The other way round the petals would circle the foot of the
 * stem. The top petal reaches up to -40.5, hence the division by 40: a size of 46 gives a flower
 * about 46 high.
 */
export const flower = ([x, y, size]: Spot, colour: string) =>
  `<g transform="translate(${x} ${y}) scale(${size / 40})"><path d="M0 0v-22" stroke="#4f9a45" stroke-width="4" stroke-linecap="round"/><g fill="${colour}">${[0, 72, 144, 216, 288].map(turn => `<circle r="6.5" cx="0" cy="-8" transform="translate(0 -26) rotate(${turn})"/>`).join('')}</g><circle cy="-26" r="5" fill="#ffe27a"/></g>`

/** A flower of the magic brush: one petal, turned and turned. */
const whirl = ([x, y, size]: Spot, colours: readonly string[]) =>
  `<g transform="translate(${x} ${y}) scale(${size / 100})">${Array.from(
    { length: 12 },
    (_, index) =>
      `<ellipse cy="-28" rx="9" ry="21" fill="${colours[index % colours.length]}" fill-opacity=".82" transform="rotate(${index * 30})"/>`,
  ).join('')}<circle r="9" fill="#ffe27a"/></g>`

/**
 * Two stalks from one foot, 96 and 70 high before scaling. A weed of size 190 therefore stands
 * about 182 high. The stroke is scaled too, so larger weeds are also thicker.
 */
const weed = ([x, y, size]: Spot, colour: string) =>
  `<path transform="translate(${x} ${y}) scale(${size / 100})" d="M0 0q-16-24 0-48t0-48M18 0q14-18 0-36t4-34" fill="none" stroke="${colour}" stroke-width="11" stroke-linecap="round"/>`

/** The school's star. */
export const star = ([x, y, size]: Spot, turned = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turned}) scale(${size / 44})"><path d="M0-20l5.9 12 13.2 1.9-9.5 9.3 2.2 13.200L0 10.2-11.8 16.400l2.2-13.2-9.5-9.300L-5.9-8z" fill="#ffd34e" stroke="#ffd34e" stroke-width="6" stroke-linejoin="round"/><circle cx="-5.5" cy="-2" r="2.3" fill="#3a3f5c"/><circle cx="5.5" cy="-2" r="2.3" fill="#3a3f5c"/><circle cx="-9" cy="3" r="2" fill="#ff9b7a" opacity=".7"/><circle cx="9" cy="3" r="2" fill="#ff9b7a" opacity=".7"/><path d="M-4 4q4 4 8 0" fill="none" stroke="#3a3f5c" stroke-width="1.8" stroke-linecap="round"/></g>`

/**
 * Here the third number of a spot is used as the radius as it is. Colours with an alpha part work
 * too, as the bubbles of the sea show.
 */
const dots = (spots: readonly Spot[], colour: string) =>
  spots.map(([x, y, size]) => `<circle cx="${x}" cy="${y}" r="${size}" fill="${colour}"/>`).join('')

/** The same picks every time, spread over a layer. */
function scattered(
  count: number,
  [top, bottom]: readonly [number, number],
  [small, large]: readonly [number, number],
): Spot[] {
  return Array.from({ length: count }, (_, index): Spot => {
    // Multiples of three fixed fractions, of which only the part after the point is kept, look
    // random but come out the same each time. For the crowd, the first spot has 0.618, 0.755 and
    // 0.57, which gives x 989, y 383 and size 12.14; the second has 0.236, 0.51 and 0.14, which
    // gives 378, 346 and 11.28. With three decimals the spots repeat after 1000, far more than any
    // layer here asks for.
    const [a, b, c] = [0.618, 0.755, 0.57].map(part => (part * (index + 1)) % 1) as [number, number, number]
    return [Math.round(a * round), Math.round(top + b * (bottom - top)), small + c * (large - small)]
  })
}

/**
 * A pale halo of 96 around a disc of 60. It is used in layers with speed 0, so the sun stays in
 * its place however far one walks.
 */
const sun = (x: number, y: number) =>
  `<circle cx="${x}" cy="${y}" r="96" fill="#fff3b8" opacity=".5"/><circle cx="${x}" cy="${y}" r="60" fill="#ffdc5c"/>`

/**
 * A colour left out arrives at the cloud as undefined, and the cloud then takes its own white. The
 * four stand clear of both ends of the strip, so no cloud is cut where two copies meet.
 */
const clouds = (colour?: string) =>
  (
    [
      [170, 190, 190],
      [620, 130, 130],
      [980, 220, 160],
      [1400, 160, 180],
    ] as const
  )
    .map(spot => cloud(spot, colour))
    .join('')

/**
 * The ground is 2 wider than the strip, so the next copy overlaps it and no gap shows between
 * them. The dashes add up to 100, which goes into 1600 exactly 16 times, so the edge runs on
 * evenly from copy to copy. Other dashes should keep such a sum.
 */
const path = (colour: string, edge: string) =>
  `<rect y="596" width="${round + 2}" height="78" fill="${colour}"/><path d="M0 596h${round}M0 674h${round}" stroke="${edge}" stroke-width="6" stroke-dasharray="46 22 12 20" stroke-linecap="round"/>`

/**
 * Five layers from the sky to the path, each faster than the one behind it, which gives the depth.
 * The trees are part of the hill at 0.6: after a walk of 1000 they have moved by 600, the flowers
 * by the path by 1000 and the clouds by 120. The trees come after their hill in the text and so
 * stand in front of it.
 */
const meadowLayers = (trees: string) => [
  { speed: 0, art: sun(1090, 130) },
  { speed: 0.12, art: clouds() },
  { speed: 0.3, art: hills(430, 110, '#c3ebA4') },
  { speed: 0.6, art: hills(510, 60, '#9dd97c', 4) + trees },
  {
    speed: 1,
    art: `<rect y="556" width="${round + 2}" height="170" fill="#7fca5b"/>${path('#f8e3ae', '#eccf8b')}${[
      [90, 592, 46],
      [520, 590, 40],
      [905, 592, 46],
      [1300, 590, 42],
    ]
      .map((spot, index) =>
        flower(spot as unknown as Spot, ['#ff8fb0', '#fff', '#ffa24d', '#b99cff'][index]!),
      )
      .join(
        '',
      )}${flower([320, 716, 58], '#fff')}${flower([760, 718, 62], '#ff8fb0')}${flower([1180, 716, 58], '#ffa24d')}`,
  },
]

/**
 * Four rows of boards, each 42 high. Joint number 5 belongs to row 1 and stands at x 527, from y
 * 602 to 644. Joints of one row are 400 apart, a quarter of the strip, so the pattern goes on
 * unbroken in the next copy. The last row ends at 728 and is cut by the edge of the picture.
 */
const floor = (colour: string, line: string, y = 560) =>
  `<rect y="${y}" width="${round + 2}" height="${720 - y}" fill="${colour}"/>${[0, 1, 2, 3].map(row => `<path d="M0 ${y + row * 42}h${round}" stroke="${line}" stroke-width="4"/>`).join('')}${Array.from({ length: 16 }, (_, index) => `<path d="M${index * 100 + (index % 4) * 27} ${y + (index % 4) * 42}v42" stroke="${line}" stroke-width="4"/>`).join('')}`

/**
 * The inner svg has its own origin and cuts off whatever goes beyond its width and height, so a
 * view may be drawn larger than its window. The white border adds 14 on each side: a window of 250
 * by 220 covers 278 by 248, and x and y mean the corner of the view, not of the border.
 */
const frame = (x: number, y: number, w: number, h: number, inside: string) =>
  `<g transform="translate(${x} ${y})"><rect x="-14" y="-14" width="${w + 28}" height="${h + 28}" rx="14" fill="#fff"/><svg width="${w}" height="${h}">${inside}</svg></g>`

/**
 * Picked once, then shared out by the track in three colours by the remainder of the index: 37, 37
 * and 36 heads. With radii up to 13 they stay between 255 and 433, so they fit on the stand, which
 * begins at 250, and above the blue wall at 440.
 */
const crowd = scattered(110, [268, 420], [11, 13])

/**
 * The order of the layers alone decides what covers what; the speed does not. In the sea the
 * bubbles come last and float in front of the faster ground. A layer with speed 0 is drawn once
 * and never moves, so of its 1600 only the first 1280 can be seen. Grounds reach a little below
 * 720, so that no sky shows under them. The check by satisfies keeps the names of the places known
 * to the compiler, so a misspelt one is an error there.
 */
export const places = {
  meadow: {
    sky: ['#86d3ff', '#eefbff'],
    layers: meadowLayers(
      tree([260, 520, 190]) +
        tree([420, 500, 130], '#7cc66a') +
        tree([1130, 512, 170], '#6cbd60') +
        placeIcon('house', 800, 510, 150),
    ),
  },
  orchard: {
    sky: ['#9adcff', '#fff6dc'],
    layers: meadowLayers(
      [
        tree([190, 545, 300], '#5fb55a', '#ff5d4f'),
        tree([590, 545, 270], '#74c05e', '#ffa42e'),
        tree([1010, 548, 310], '#5fb55a', '#ff5d4f'),
        tree([1390, 545, 270], '#74c05e', '#ffa42e'),
      ].join(''),
    ),
  },
  sea: {
    sky: ['#49c4f0', '#0c55a4'],
    layers: [
      {
        speed: 0,
        art: '<g fill="#fff" opacity=".1"><path d="M150 0h130L80 720h-260zM470 0h90L500 720H300zM820 0h150l110 720H840z"/></g>',
      },
      { speed: 0.15, art: hills(520, 150, '#2b93d3', 2) },
      {
        speed: 0.45,
        art: `${hills(590, 70, '#1f7cbf', 4)}${[weed([130, 600, 170], '#2fae9a'), weed([480, 600, 130], '#38bfa2'), weed([880, 610, 190], '#2fae9a'), weed([1330, 600, 150], '#38bfa2')].join('')}`,
      },
      {
        speed: 1,
        art: `${hills(640, 26, '#f5dfa3', 4)}${placeIcon('coral', 70, 668, 130)}${placeIcon('spiral-shell', 330, 694, 60)}${placeIcon('coral', 1010, 672, 150)}${placeIcon('crab', 640, 702, 70)}${placeIcon('spiral-shell', 1420, 700, 60)}`,
      },
      { speed: 0.7, art: dots(scattered(14, [60, 560], [4, 13]), '#ffffff50') },
    ],
  },
  space: {
    sky: ['#12153f', '#46318c'],
    layers: [
      { speed: 0, art: dots(scattered(70, [10, 620], [1.5, 4]), '#fff') },
      {
        speed: 0.12,
        art: `${placeIcon('ringed-planet', 1030, 300, 210)}${placeIcon('globe-showing-asia-australia', 210, 300, 150)}<circle cx="620" cy="150" r="44" fill="#ff9d8a"/><circle cx="606" cy="140" r="10" fill="#e97f70"/><circle cx="634" cy="164" r="7" fill="#e97f70"/><circle cx="1400" cy="190" r="60" fill="#7fd8c9"/>`,
      },
      { speed: 0.45, art: hills(650, 60, '#8a86bd', 2) },
      {
        speed: 1,
        art: `${hills(680, 20, '#c5c5e3', 4)}<g fill="#a9a9cf"><ellipse cx="240" cy="700" rx="70" ry="12"/><ellipse cx="820" cy="706" rx="90" ry="12"/><ellipse cx="1300" cy="702" rx="60" ry="10"/></g>`,
      },
    ],
  },
  room: {
    sky: ['#ffeccb', '#ffe0b5'],
    layers: [
      {
        speed: 1,
        art: `<g stroke="#fff" stroke-opacity=".45" stroke-width="26">${Array.from({ length: 16 }, (_, index) => `<path d="M${index * 100 + 50} 0v560"/>`).join('')}</g>
${frame(120, 110, 250, 220, `<rect width="250" height="220" fill="#9bdcff"/>${cloud([90, 90, 90])}<path d="M0 180q60-50 130-14t130-12v90H0z" fill="#8bd06a"/><path d="M125 0v220M0 110h250" stroke="#fff" stroke-width="10"/>`)}
<path d="M520 300h300" stroke="#b77b45" stroke-width="16" stroke-linecap="round"/>${placeIcon('books', 590, 294, 96)}${placeIcon('teddy-bear', 700, 294, 96)}${placeIcon('potted-plant', 784, 294, 84)}
${frame(990, 130, 170, 130, `<rect width="170" height="130" fill="#e8f5ff"/>${star([85, 66, 84])}`)}
${floor('#e2a868', '#cf9150')}<path d="M0 556h${round}" stroke="#fff" stroke-width="18"/><ellipse cx="640" cy="648" rx="430" ry="52" fill="#7cc7f2"/><ellipse cx="640" cy="648" rx="350" ry="38" fill="#a9def8"/>${placeIcon('couch-and-lamp', 1390, 600, 230)}`,
      },
    ],
  },
  studio: {
    sky: ['#fffdf6', '#ffeef6'],
    layers: [
      {
        speed: 0.2,
        art: `<g fill="none" stroke-linecap="round" stroke-width="46"><path d="M0 330q200-190 400 0t400 0 400 0 400 0" stroke="#ffc7d8"/><path d="M0 390q200-190 400 0t400 0 400 0 400 0" stroke="#ffe4aa"/><path d="M0 450q200-190 400 0t400 0 400 0 400 0" stroke="#b9e4f6"/></g>`,
      },
      {
        speed: 0.55,
        art: [
          whirl([190, 210, 190], ['#ff7fa6', '#b78cff']),
          whirl([610, 160, 130], ['#4fc3e8', '#6fd6a0']),
          whirl([1060, 220, 200], ['#ff9a4d', '#ff6f8f', '#ffd04d']),
          whirl([1430, 180, 140], ['#8f7bf0', '#5fc9f2']),
        ].join(''),
      },
      {
        speed: 1,
        art: `<path d="M0 590q60-36 120 0t110 0 130 0 90 0 150 0 120 0 130 0 150 0 100 0 140 0 110 0 130 0 120 0V720H0z" fill="#b9a2f5"/><rect y="640" width="${round + 2}" height="90" fill="#a58bef"/>${placeIcon('crayon', 100, 620, 90)}${placeIcon('artist-palette', 900, 628, 110)}${placeIcon('crayon', 1330, 620, 90)}`,
      },
    ],
  },
  track: {
    sky: ['#86d3ff', '#f0fbff'],
    layers: [
      { speed: 0, art: sun(1090, 120) },
      { speed: 0.12, art: clouds() },
      {
        speed: 0.4,
        art: `<path d="M0 250h${round}v250H0z" fill="#e7ecfb"/>${[300, 350, 400].map(y => `<path d="M0 ${y}h${round}" stroke="#cfd8f3" stroke-width="8"/>`).join('')}${dots(
          crowd.filter((_, index) => index % 3 === 0),
          '#ff9d6f',
        )}${dots(
          crowd.filter((_, index) => index % 3 === 1),
          '#6fb6ff',
        )}${dots(
          crowd.filter((_, index) => index % 3 === 2),
          '#ffd25c',
        )}<path d="M0 440h${round}v70H0z" fill="#4f7ff0"/>${[100, 500, 900, 1300].map(x => star([x, 474, 46])).join('')}${Array.from({ length: 20 }, (_, index) => `<path d="M${index * 80} 236h64l-32 40z" fill="${['#ff7f6b', '#ffd25c', '#66cf95', '#7aa8ff'][index % 4]}"/>`).join('')}<path d="M0 236h${round}" stroke="#fff" stroke-width="6"/>`,
      },
      {
        speed: 1,
        art: `<rect y="500" width="${round + 2}" height="50" fill="#7fca5b"/><rect y="546" width="${round + 2}" height="180" fill="#e8795a"/>${[552, 606, 662, 714].map(y => `<path d="M0 ${y}h${round}" stroke="#fff" stroke-width="6"/>`).join('')}${[1, 2, 3, 4].map(lane => `<path d="M${lane * 400} 552v162" stroke="#fff" stroke-opacity=".5" stroke-width="5"/>`).join('')}`,
      },
    ],
  },
  night: {
    sky: ['#1d1f5c', '#7a5fc4'],
    layers: [
      { speed: 0, art: dots(scattered(60, [10, 430], [1.5, 4]), '#fff') },
      {
        speed: 0.2,
        art: (
          [
            [140, 170, 90],
            [470, 110, 66],
            [760, 210, 84],
            [1330, 150, 78],
          ] as Spot[]
        )
          .map((spot, index) => star(spot, index * 9 - 14))
          .join(''),
      },
      {
        speed: 0,
        art: '<circle cx="1090" cy="140" r="100" fill="#fff6c8" opacity=".15"/><path d="M1120 74a74 74 0 1 0 34 112 62 62 0 0 1-34-112z" fill="#ffe9a0"/>',
      },
      { speed: 0.35, art: hills(450, 110, '#54479f', 2) },
      {
        speed: 0.6,
        art:
          hills(530, 60, '#43388a', 4) +
          tree([250, 540, 180], '#2f6f77') +
          tree([990, 540, 200], '#2f6f77') +
          placeIcon('tent', 690, 540, 150),
      },
      {
        speed: 1,
        art: `<rect y="566" width="${round + 2}" height="160" fill="#3b6f6a"/>${path('#8d83c9', '#7468b5')}`,
      },
    ],
  },
  workshop: {
    sky: ['#d6f3f5', '#bfe6ee'],
    layers: [
      {
        speed: 1,
        art: `<g fill="none" stroke="#9ed3de" stroke-width="22" stroke-dasharray="26 18"><circle cx="210" cy="200" r="92"/><circle cx="370" cy="300" r="58"/><circle cx="1210" cy="180" r="80"/></g>
${frame(560, 110, 330, 200, `<rect width="330" height="200" fill="#2d4a7d"/><path d="M24 140q40-90 80 0t80 0 80 0 60 0" fill="none" stroke="#6ff0c4" stroke-width="9" stroke-linecap="round"/><circle cx="292" cy="34" r="11" fill="#ff8a6b"/><circle cx="258" cy="34" r="11" fill="#ffd25c"/>`)}
<path d="M930 400h460" stroke="#5e89a8" stroke-width="16" stroke-linecap="round"/>${placeIcon('toolbox', 1010, 394, 100)}${placeIcon('battery', 1130, 394, 80)}${placeIcon('nut-and-bolt', 1240, 394, 80)}${placeIcon('wrench', 1340, 394, 80)}
<path d="M0 556h${round}" stroke="#fff" stroke-width="18"/><rect y="564" width="${round + 2}" height="160" fill="#8cb6cf"/>${Array.from({ length: 9 }, (_, index) => `<path d="M${index * 200 + 60} 564l-70 156" stroke="#7aa6c2" stroke-width="5"/>`).join('')}<path d="M0 630h${round}" stroke="#7aa6c2" stroke-width="5"/>`,
      },
    ],
  },
} satisfies Record<string, Place>
