import { escapeXml } from '#common/xml-text'
import { costumeSize, drawCostume } from '../materials/pictures'
import { questionAnimals } from './question-animals'

const colours: Record<string, string> = {
  事件: '#05b52e',
  运动: '#0089ff',
  外观: '#b937ef',
  声音: '#d856a2',
  控制: '#12b39e',
  侦测: '#f09224',
  数据: '#a99942',
  画笔: '#dc301e',
  /** Blocks of the events that stand inside a script. */
  消息: '#05b52e',
}

/** The outline of a block: those of the events begin a script, those of the sensing stand in a question. */
function outline(category: string, width: number): string {
  if (category === '侦测') return `M32 4h${width - 64}l30 34-30 34H32L2 38z`
  const [top, left] =
    category === '事件'
      ? [`M8 18q46-26 92 0h${width - 108}a6 6 0 0 1 6 6v32`, 'V24']
      : [`M8 4h14c4 0 5 8 10 8h14c5 0 6-8 10-8h${width - 64}a6 6 0 0 1 6 6v46`, 'V10']
  return `${top}a6 6 0 0 1-6 6H56c-4 0-5 8-10 8H32c-5 0-6-8-10-8H8a6 6 0 0 1-6-6${left}a6 6 0 0 1 6-6z`
}

/** A block with this text, in the colour of its category. */
function drawBlock(category: string, text: string): string {
  const width = 64 + text.length * 24
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} 76" width="${width}" height="76">
<path d="${outline(category, width)}" fill="${colours[category] ?? '#59c059'}" stroke="#0003" stroke-width="2"/>
<text x="${width / 2}" y="45" text-anchor="middle" font-family="Microsoft YaHei,PingFang SC,Noto Sans CJK SC,sans-serif" font-size="23" font-weight="bold" fill="#fff">${escapeXml(text)}</text></svg>`
}

function drawIcon(name: string): string {
  const animal = questionAnimals[name]
  return animal
    ? `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32" width="${costumeSize}" height="${costumeSize}">${animal}</svg>`
    : drawCostume(name)
}

/** A task in words, a line each, under the cat who sets it. */
function drawTask(lines: string[]): string {
  const cat = Buffer.from(drawCostume('cat-face')).toString('base64')
  const text = lines.map(
    (line, index) => `<text x="240" y="${186 + index * 42}" text-anchor="middle">${escapeXml(line)}</text>`,
  )
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 300" width="480" height="300">
<rect width="480" height="300" rx="24" fill="#e9f6ff"/><path d="M0 250q120-40 240-8t240-12v46a24 24 0 0 1-24 24H24a24 24 0 0 1-24-24z" fill="#b8e6a2"/>
<image href="data:image/svg+xml;base64,${cat}" x="180" y="16" width="120" height="120"/>
<g font-family="Microsoft YaHei,PingFang SC,Noto Sans CJK SC,sans-serif" font-size="25" font-weight="bold" fill="#2b3a55">${text.join('')}</g></svg>`
}

/** The pictures of questions say in their names what they show: "图标 rabbit-face", "积木 运动 移动10步", "任务 …". */
export function drawQuestionPicture(name: string): string | undefined {
  const [kind, ...words] = name.replace(/\.svg$/, '').split(' ')
  if (kind === '图标') return drawIcon(words[0]!)
  if (kind === '积木') return drawBlock(words[0]!, words.slice(1).join(' '))
  if (kind === '任务') return drawTask(words)
}

export const questionPicture = (...words: string[]) =>
  `/lessons/pictures/${encodeURIComponent(`${words.join(' ')}.svg`)}`
