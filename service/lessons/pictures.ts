const skies = [
  ['#8fd3ff', '#4c7dff'],
  ['#ffd9a0', '#ff9b6a'],
  ['#b8f0cf', '#35b98a'],
  ['#d9c6ff', '#8f6bf0'],
  ['#ffc9d9', '#f0719a'],
] as const

/** A simple cover for anything that has none: hills, a star and a small rocket in the colours of its number. */
export function drawCover(name: string): string {
  const number = Number(/\d+/.exec(name)?.[0] ?? 0)
  const [light, deep] = skies[number % skies.length]!
  const star = 40 + ((number * 47) % 120)
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180" width="640" height="360">
<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="#fff"/></linearGradient></defs>
<rect width="320" height="180" fill="url(#s)"/>
<circle cx="${star}" cy="42" r="17" fill="#ffe27a"/>
<path d="M0 132q70-44 150-8t170-20v76H0z" fill="${deep}" opacity=".45"/>
<path d="M0 152q90-30 180-6t140-12v46H0z" fill="${deep}"/>
<g transform="translate(${200 - (number % 4) * 22} 82) rotate(24)">
<path d="M0-38c14 12 17 30 13 50h-26c-4-20-1-38 13-50z" fill="#fff"/><circle cy="-8" r="6.5" fill="${deep}"/>
<path d="M-13 4l-10 16 11-4zM13 4l10 16-11-4z" fill="#ff7a5c"/><path d="M-6 13h12l-6 17z" fill="#ffc24a"/></g>
</svg>`
}
