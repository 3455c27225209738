import { day, dusk, meadow, night, type Scene } from './backdrops'

/** What introduces each theme of the block IDE, by the file name that it asks for. */
export const themes: Record<string, Scene> = {
  'xiaokonglong.png': {
    title: '小恐龙历险记',
    sky: dusk,
    ground: ['#9cc26b', '#7aa352'],
    things: [
      ['volcano', 480, 500, 260],
      ['palm-tree', 120, 560, 240],
      ['sauropod', 740, 580, 260],
      ['t-rex', 320, 680, 240],
      ['nest-with-eggs', 560, 690, 120],
    ],
  },
  'menglongdazuozhan.png': {
    title: '萌龙大作战',
    sky: day,
    ground: meadow,
    things: [
      ['castle', 720, 540, 320],
      ['dragon', 300, 600, 340],
      ['fire', 520, 470, 90],
      ['gem-stone', 160, 690, 90],
      ['coin', 600, 690, 80],
    ],
  },
  'wanshengjiehuodong.png': {
    title: '南瓜万圣节',
    sky: night,
    ground: ['#5b4a80', '#43366b'],
    things: [
      ['full-moon', 780, 330, 150],
      ['bat', 600, 300, 90],
      ['derelict-house', 480, 530, 260],
      ['jack-o-lantern', 250, 680, 220],
      ['ghost', 720, 640, 180],
      ['candy', 480, 690, 80],
    ],
  },
  'zuqiudashi.png': {
    title: '足球大师',
    sky: day,
    ground: meadow,
    things: [
      ['goal-net', 480, 500, 300],
      ['bear', 480, 510, 130],
      ['fox', 260, 660, 200],
      ['soccer-ball', 420, 680, 110],
      ['trophy', 760, 670, 180],
    ],
  },
}
