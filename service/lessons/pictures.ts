import { drawCostume } from '../materials/pictures'

const skies = [
  ['#8fd3ff', '#4c7dff'],
  ['#ffd9a0', '#ff9b6a'],
  ['#b8f0cf', '#35b98a'],
  ['#d9c6ff', '#8f6bf0'],
  ['#ffc9d9', '#f0719a'],
] as const

/** What a title speaks of, and its drawing. The first that fits counts. */
const things: [word: RegExp, icon: string][] = [
  [/捉迷藏/, 'see-no-evil-monkey'],
  [/猫/, 'cat-face'],
  [/海底|鱼/, 'tropical-fish'],
  [/水果|苹果|接了/, 'red-apple'],
  [/花/, 'sunflower'],
  [/画/, 'artist-palette'],
  [/赛跑|接力/, 'running-shoe'],
  [/米优星|分身/, 'glowing-star'],
  [/跳舞/, 'mirror-ball'],
  [/机器人|小飞/, 'robot'],
  [/密码/, 'locked'],
  [/python/i, 'snake'],
  [/图形编程/, 'puzzle-piece'],
]

const maze =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32" width="160" height="160"><rect x="1" y="1" width="30" height="30" rx="5" fill="#fff6dc"/><path d="M4 9V4h24v24H4V14M9 4v10h5M9 19v4h10v-9h-5v4M19 9h4v14M14 4v5" fill="none" stroke="#3f6fd8" stroke-width="2.6" stroke-linecap="round" stroke-linejoin="round"/><circle cx="16.500" cy="16.500" r="2" fill="#ff7a5c"/></svg>'

function drawThing(title: string): string {
  if (title.includes('迷宫')) return maze
  return drawCostume(things.find(([word]) => word.test(title))?.[1] ?? 'rocket')
}

/** Where the cover of this lesson, series or homework lies. */
export const coverAddress = (kind: string, id: number, title: string) =>
  `/lessons/pictures/${encodeURIComponent(`${kind}-${id} ${title}.svg`)}`

/** A cover by which children who cannot read yet tell lessons apart: what it is about, in the colours of its number. */
export function drawCover(name: string): string {
  const number = Number(/\d+/.exec(name)?.[0] ?? 0)
  const [light, deep] = skies[number % skies.length]!
  const sun = 34 + ((number * 47) % 60)
  const thing = Buffer.from(drawThing(name)).toString('base64')
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180" width="640" height="360">
<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="#fff"/></linearGradient></defs>
<rect width="320" height="180" fill="url(#s)"/>
<circle cx="${sun}" cy="40" r="17" fill="#ffe27a"/>
<path d="M0 132q70-44 150-8t170-20v76H0z" fill="${deep}" opacity=".45"/>
<path d="M0 152q90-30 180-6t140-12v46H0z" fill="${deep}"/>
<image href="data:image/svg+xml;base64,${thing}" x="106" y="32" width="112" height="112"/>
</svg>`
}
