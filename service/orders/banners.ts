/**
 * Draws the banners as SVG text, each from a title, a line of text and two colours that run into
 * each other from left to right.
 */
const banners = [
  {
    title: '和好朋友一起学编程',
    text: '邀请同学来上体验课，两个人都有米优星',
    light: '#ffe0a8',
    deep: '#ff9b4a',
  },
  { title: '寒假编程营', text: '十天做出你的第一个大作品', light: '#bfe3ff', deep: '#4c7dff' },
]

/** What the school advertises above the orders. */
export function drawBanner(id: number): string {
  // Ids count from 1 and start over after the last banner: with two of them, 1 and 3 give the
  // first, 2 the second. An id of 0 leads to index -1 and a text to NaN; both find nothing and
  // fall back to the first.
  const { title, text, light, deep } = banners[(id - 1) % banners.length] ?? banners[0]!
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1000 150" width="2000" height="300" font-family="Microsoft YaHei, PingFang SC, Noto Sans CJK SC, Noto Sans SC, sans-serif">
<defs><linearGradient id="g"><stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/></linearGradient></defs>
<rect width="1000" height="150" fill="url(#g)"/>
<circle cx="880" cy="20" r="90" fill="#fff" opacity=".18"/><circle cx="770" cy="150" r="60" fill="#fff" opacity=".16"/>
<path d="M0 128q160-40 330-8t330-14 340 6v38H0z" fill="#fff" opacity=".35"/>
<text x="70" y="70" font-size="38" font-weight="700" fill="#3a3f5c">${title}</text>
<text x="70" y="108" font-size="21" fill="#3a3f5c">${text}</text>
<path transform="translate(850 78) scale(2.6)" d="M0-20l5.9 12 13.2 1.9-9.5 9.3 2.2 13.2L0 10.2-11.8 16.4l2.2-13.2-9.5-9.3L-5.9-8z" fill="#ffd34e" stroke="#fff" stroke-width="3" stroke-linejoin="round"/>
</svg>`
}
