/*
 * Builds the HTML page that shows a student's remaining stars above two boards of wrapped
 * presents. The drawing is SVG text put together once, when the module loads: presents are placed
 * on boards and the boards on the shelf. A call of the page function then only fills in the number
 * of stars, so the shelf is the same for every student.
 */
import { star } from '../media/places/places'

type Colours = readonly [paper: string, ribbon: string]

/** A wrapped present with the middle of its lower edge here. */
function present(x: number, width: number, height: number, [paper, ribbon]: Colours): string {
  // Two loops that both start and end at the middle of the top edge. With a width of 110 each
  // reaches 30.8 to its side and 24 up. The minus signs written in the path also separate its
  // numbers, so the width must be positive.
  const bow = `M0 ${-height}c-${width * 0.16} 0-${width * 0.32}-10-${width * 0.28}-24s${width * 0.2}-8 ${width * 0.28} 24c${width * 0.08}-32 ${width * 0.24}-38 ${width * 0.28}-24s-${width * 0.12} 24-${width * 0.28} 24z`
  // The outer group holds the place and the inner one is what the style sheet moves on hover. A
  // CSS transform replaces the attribute on the same element, so with a single group the present
  // would jump to x = 0.
  return `<g class="present" transform="translate(${x} 0)"><g><rect x="${-width / 2}" y="${-height}" width="${width}" height="${height}" rx="10" fill="${paper}"/><path d="M${-width / 2} ${-height + 10}a10 10 0 0 1 10-10h${width - 20}a10 10 0 0 1 10 10v14h${-width}z" fill="#fff" fill-opacity=".25"/><rect x="-9" y="${-height}" width="18" height="${height}" fill="${ribbon}"/><path d="${bow}" fill="none" stroke="${ribbon}" stroke-width="9" stroke-linejoin="round"/></g></g>`
}

/**
 * Presents stand on y = 0 of this group, which is the upper edge of the board.
 */
const board = (y: number, presents: string) =>
  `<g transform="translate(0 ${y})"><rect x="20" width="760" height="20" rx="10" fill="#c98d53"/><rect x="20" y="12" width="760" height="8" rx="4" fill="#a9713f"/>${presents}</g>`

/**
 * A board's y must leave room for its presents and their bows: the tallest below is 120 high, so
 * its box starts at 384 - 120 = 264, under the first board, which ends at 204.
 */
const shelf = `<svg viewBox="0 0 800 420" role="img" aria-label="包好的礼物">
<rect x="34" width="732" height="420" rx="26" fill="#ffe8c2"/>
${board(184, present(130, 110, 92, ['#ff7a5c', '#ffe27a']) + present(262, 84, 118, ['#4c7dff', '#fff']) + present(400, 124, 80, ['#2fc49b', '#fff3d6']) + present(536, 86, 104, ['#ffc93c', '#ff7a5c']) + present(668, 116, 88, ['#b28cff', '#ffe27a']))}
${board(384, present(144, 96, 112, ['#b28cff', '#fff']) + present(284, 122, 84, ['#ffc93c', '#4c7dff']) + present(424, 88, 120, ['#ff8fb0', '#fff']) + present(556, 112, 90, ['#4c7dff', '#ffe27a']) + present(682, 84, 108, ['#2fc49b', '#ff7a5c']))}
</svg>`

/** Where stars will become presents. */
export const shopPage = (left: number) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8" />
<meta name="viewport" content="width=device-width" />
<title>积分商城</title>
<style>
  body {
    display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 2.5vh;
    box-sizing: border-box; height: 100vh; margin: 0; padding: 2vh 24px; overflow: hidden;
    background: radial-gradient(circle at 50% 20%, #fffdf6, #ffeecb);
    color: #3a3f5c; font: 700 20px/1.5 "Microsoft YaHei", "PingFang SC", "Noto Sans CJK SC", sans-serif;
  }
  header { display: flex; align-items: center; gap: 18px; }
  header svg { width: 112px; animation: bob 2s ease-in-out 8 alternate; }
  p { margin: 0; }
  header p { padding: 14px 26px; border-radius: 26px 26px 26px 6px; background: #fff; box-shadow: 0 4px 14px #a9713f2e; }
  b { color: #b84600; font-size: 34px; line-height: 1; }
  main { flex: 0 1 420px; min-height: 0; }
  main svg { display: block; height: 100%; max-width: 100%; overflow: visible; }
  .present > g { transition: transform .2s; }
  .present:hover > g { transform: translateY(-10px) rotate(-4deg); }
  @keyframes bob { to { transform: translateY(-8px) rotate(4deg); } }
  @media (prefers-reduced-motion: reduce) { * { animation: none !important; transition: none !important; } }
</style>
<header><svg viewBox="-28 -28 56 56" aria-hidden="true">${star([0, 0, 44])}</svg><p>你有 <b>${left}</b> 颗米优星</p></header>
<main>${shelf}</main>
<p>礼物正在路上，敬请期待！</p>
`
