import { type FilmName, films } from './films/films'

/** What a title speaks of, and the second of a film that shows it. The first that fits counts. */
const scenes: readonly [word: RegExp, film: FilmName, second: number][] = [
  [/帮小猫走迷宫/, 'python', 8],
  [/小迷宫/, 'maze', 11],
  [/新迷宫/, 'maze', 15],
  [/迷宫/, 'maze', 0.9],
  [/python|密码|猜数字/i, 'python', 4],
  [/合唱/, 'sea', 18.6],
  [/小鱼/, 'sea', 15],
  [/海底|鱼/, 'sea', 0.9],
  [/陨石/, 'space', 7.4],
  [/起飞/, 'space', 12.9],
  [/太空|飞船|星际/, 'space', 0.5],
  [/接了几个/, 'orchard', 7],
  [/接住/, 'orchard', 3],
  [/水果|苹果/, 'orchard', 1.1],
  [/跳舞/, 'workshop', 13.1],
  [/机器人/, 'workshop', 6],
  [/小飞|小车/, 'workshop', 4.3],
  [/转圈的花/, 'studio', 9.2],
  [/花/, 'studio', 7],
  [/画/, 'studio', 1],
  [/三人/, 'track', 13.3],
  [/传递/, 'track', 15],
  [/赛跑|接力|一圈/, 'track', 1],
  [/分身/, 'night', 3],
  [/守护米优星/, 'night', 15],
  [/米优星/, 'night', 18.5],
  [/进阶/, 'night', 14],
  [/图形编程/, 'meadow', 14],
  [/回家/, 'meadow', 0.3],
  [/走路/, 'meadow', 20],
]

const sceneOf = (title: string) => scenes.find(([word]) => word.test(title))

/** Where the film of the lesson with this title lies. */
export function filmAddress(title: string): string {
  const film = sceneOf(title)?.[1] ?? 'meadow'
  return film === 'meadow' ? '/media/lesson.mp4' : `/media/${film}/lesson.mp4`
}

/** Where the cover of this lesson, series or homework lies. */
export const coverAddress = (kind: string, id: number, title: string) =>
  `/lessons/pictures/${encodeURIComponent(`${kind}-${id} ${title}.svg`)}`

/** A cover by which children who cannot read yet tell lessons apart: a picture out of the film about the same thing. */
export function drawCover(name: string): string {
  const number = Number(/\d+/.exec(name)?.[0] ?? 0)
  const [, film, second] = sceneOf(name) ?? [undefined, 'meadow' as const, 0.6 + (number % 9) * 2]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1280 720" width="640" height="360">${films[film].film(second)}</svg>`
}
