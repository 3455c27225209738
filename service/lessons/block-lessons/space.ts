/*
 * Describes a lesson on steering a rocket with keys, as two homeworks that share one rocket
 * sprite. The first leaves it without scripts, while the second makes it smaller, sets it lower
 * and gives it left and right steps of 30.
 */
import type { SampleSprite } from '../sample-project'
import type { BlockLesson } from './block-lesson'

/** It is drawn aslant, and looks to where it flies. */
const rocket: SampleSprite = { name: '飞船', drawing: 'rocket', turned: 45, direction: 90, x: 0, y: -140 }

/**
 * There are no questions here, and that matters: firstTables takes their absence as the sign to
 * give the course a page of exercises instead. The rock has no script, since letting it fall is
 * the second homework.
 */
export const spaceLesson: BlockLesson = {
  title: '太空大冒险',
  subtitle: '驾驶飞船躲开陨石',
  blocks: '当按下…键、将y坐标增加',
  homeworks: [
    {
      name: '飞船起飞',
      file: 'launch',
      project: { backdrop: '发射场', sprites: [rocket] },
      steps: ['点击绿旗，', '再按下空格键，', '飞船就升空'],
      remark: ['一按空格键，飞船就飞上了天，真神气！', '再想一想：怎样让它飞得更快呢？'],
    },
    {
      name: '躲开陨石',
      file: 'rocks',
      project: {
        backdrop: '太空',
        sprites: [
          {
            ...rocket,
            y: -220,
            size: 80,
            scripts: [
              [
                ['event_whenkeypressed', { KEY_OPTION: 'left arrow' }],
                ['motion_changexby', { DX: -30 }],
              ],
              [
                ['event_whenkeypressed', { KEY_OPTION: 'right arrow' }],
                ['motion_changexby', { DX: 30 }],
              ],
            ],
          },
          { name: '陨石', drawing: 'rock', x: 0, y: 270, size: 80 },
        ],
      },
      steps: ['让陨石从天上', '不停地落下'],
      remark: ['陨石一块接一块地落下来，飞船都躲开了！', '试试让陨石每次从不同的地方落下。'],
    },
  ],
  skills: [
    { name: '按键事件', type: 'programming', score: 5, remark: '会用按键控制飞船。' },
    { name: '坐标', type: 'math', score: 4, remark: '知道向上飞是 y 坐标变大。' },
  ],
}
