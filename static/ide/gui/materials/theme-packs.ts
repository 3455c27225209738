/*
 * Turns one table of built-in themes into library tags, whose materials need no request, and into
 * complete projects to start from. Both ways name the costumes and look up the pictures with the
 * same helpers, so a sprite taken from the library matches the one in the project. Pictures are
 * named by words in the table and become asset files only when a tag or project is built. The
 * lookup must therefore know every picture by then.
 */
import type { ProjectDocument, StoredCostume, StoredTarget } from '#ide/vm/file/document'
import { themePictures } from '../assets/theme-pictures'
import type { Material, Tag } from '../store/library'
import { describeSprite } from './sprite-description'

/**
 * Needs at least one picture, since the first is the cover. Position and size matter only to the
 * project; a sprite added from the library starts at 0, 0 with scale 1.
 */
interface ThemeSprite {
  /** Pictures of 160 by 160; each is a costume. */
  pictures: string[]
  x: number
  y: number
  /** In percent. */
  size?: number
}

/**
 * The keys of backdrops and sprites are the names that the student sees, and their order is kept
 * as the order of costumes and layers. A key that is a whole number would break this, because
 * JavaScript lists such keys first.
 */
interface Theme {
  id: string
  title: string
  /** Of the work that it becomes. */
  projectName: string
  /** File name of a picture in the asset folder, where it is spelled so. */
  introduction: string
  /**
   * Width, then height.
   */
  stageSize: [number, number]
  backdrops: Record<string, string>
  sprites: Record<string, ThemeSprite>
}

/**
 * Order has effects here: the first backdrop is the one shown at the start, and the last sprite
 * lies on top and is the one selected. Ids must differ, as a project is found by the id of its
 * theme.
 */
const themes: Theme[] = [
  {
    id: 'dinosaurs',
    title: '小恐龙历险记',
    projectName: '小恐龙',
    introduction: 'xiaokonglong.png',
    stageSize: [960, 720],
    backdrops: { 恐龙谷: 'dinosaur-valley', 恐龙森林: 'dinosaur-forest' },
    sprites: {
      椰子树: { pictures: ['palm-tree'], x: -60, y: 0, size: 120 },
      长颈龙: { pictures: ['sauropod'], x: 230, y: -70, size: 150 },
      小恐龙: { pictures: ['t-rex'], x: -240, y: -130, size: 130 },
      恐龙蛋: { pictures: ['egg', 'hatching-chick'], x: 90, y: -230, size: 60 },
      鸟窝: { pictures: ['nest-with-eggs'], x: -60, y: -270, size: 70 },
      肉骨头: { pictures: ['meat-on-bone'], x: 330, y: -260, size: 60 },
      石头: { pictures: ['rock'], x: -400, y: -270, size: 70 },
    },
  },
  {
    id: 'dragons',
    title: '萌龙大作战',
    projectName: '我的趣味作品',
    introduction: 'menglongdazuozhan.png',
    stageSize: [960, 720],
    backdrops: { 城堡草地: 'dragon-castle', 萌龙洞穴: 'dragon-cave' },
    sprites: {
      萌龙: { pictures: ['dragon', 'dragon-face'], x: -260, y: -60, size: 150 },
      火球: { pictures: ['fire', 'collision'], x: -70, y: 0, size: 50 },
      盾牌: { pictures: ['shield'], x: 240, y: -170, size: 90 },
      炸弹: { pictures: ['bomb', 'collision'], x: 90, y: -230, size: 60 },
      宝石: { pictures: ['gem-stone'], x: 380, y: -260, size: 60 },
      金币: { pictures: ['coin'], x: -90, y: -280, size: 60 },
    },
  },
  {
    id: 'halloween',
    title: '南瓜万圣节',
    projectName: '我的趣味作品',
    introduction: 'wanshengjiehuodong.png',
    stageSize: [960, 720],
    backdrops: { 南瓜地: 'pumpkin-field', 古屋: 'haunted-house' },
    sprites: {
      南瓜灯: { pictures: ['jack-o-lantern'], x: -230, y: -170, size: 120 },
      幽灵: { pictures: ['ghost'], x: 210, y: -40, size: 110 },
      蝙蝠: { pictures: ['bat'], x: 20, y: 180, size: 80 },
      黑猫: { pictures: ['black-cat'], x: 330, y: -210, size: 100 },
      猫头鹰: { pictures: ['owl'], x: -390, y: 10, size: 70 },
      蜘蛛: { pictures: ['spider'], x: -30, y: -70, size: 60 },
      糖果: { pictures: ['candy', 'lollipop'], x: 30, y: -260, size: 60 },
    },
  },
  {
    id: 'football',
    title: '足球大师',
    projectName: '射门大师',
    introduction: 'zuqiudashi.png',
    stageSize: [700, 1000],
    backdrops: { 白天球场: 'pitch-day', 夜晚球场: 'pitch-night' },
    sprites: {
      球门: { pictures: ['goal-net'], x: 0, y: 165, size: 200 },
      守门员: { pictures: ['bear', 'polar-bear'], x: 0, y: 110, size: 70 },
      小狐狸: { pictures: ['fox'], x: -150, y: -320, size: 120 },
      足球: { pictures: ['soccer-ball'], x: 0, y: -300, size: 50 },
      比分: {
        pictures: ['keycap-0', 'keycap-1', 'keycap-2', 'keycap-3', 'keycap-4', 'keycap-5'],
        x: 270,
        y: 430,
        size: 60,
      },
      奖杯: { pictures: ['trophy'], x: -270, y: 430, size: 60 },
    },
  },
]

/**
 * Throws for a name that the theme pictures lack, so a misspelt entry in the table shows as soon
 * as its theme is built.
 */
const idOf = (picture: string) => themePictures().get(picture)!.id
const fileOf = (picture: string) => `${idOf(picture)}.svg`
/** Of a sprite's pictures. */
const centre = 80

/**
 * Numbers the costumes only where there are several: 恐龙蛋 has two pictures and gets 恐龙蛋1 and 恐龙蛋2,
 * while 石头 keeps its plain name. The picture is still the word from the table, which the callers
 * turn into a file.
 */
const costumeNames = (name: string, { pictures }: ThemeSprite) =>
  pictures.map((picture, index) => ({
    name: pictures.length > 1 ? `${name}${index + 1}` : name,
    picture,
  }))

/**
 * The description is kept as an object, not as text, because these materials never pass through
 * the parsing of fetched ones. The empty sounds are added here, as the shared description has
 * none.
 */
function spriteMaterial(name: string, sprite: ThemeSprite): Material {
  return {
    title: name,
    type: 'SPRITE',
    cover_url: fileOf(sprite.pictures[0]!),
    json: {
      ...describeSprite(
        name,
        costumeNames(name, sprite).map(({ name, picture }) => ({ name, picture: fileOf(picture), centre })),
      ),
      sounds: [],
    },
  }
}

/** The built-in themes as tags of the library, made anew for each opening. */
export function themePacks(): Tag[] {
  // Tags that already have data are not fetched when they are chosen. New objects are needed each
  // time because the tile of a chosen sprite changes its cover in place, which would otherwise
  // last into the next opening. A backdrop's JSON is its size and a 1, such as [960, 720, 1]. The
  // introduction is already a file name and is not looked up.
  return themes.map(({ id, title, introduction, stageSize, backdrops, sprites }) => ({
    id,
    title,
    cover_url: introduction,
    data: [
      ...Object.entries(backdrops).map(
        ([name, picture]): Material => ({
          title: name,
          type: 'BACKGROUND',
          cover_url: fileOf(picture),
          material_url: fileOf(picture),
          json: [...stageSize, 1],
        }),
      ),
      ...Object.entries(sprites).map(([name, sprite]) => spriteMaterial(name, sprite)),
    ],
  }))
}

/**
 * Names the same asset twice, by its bare id and as a file with its ending, so both must come from
 * the same picture. The centre is in the picture's own units.
 */
function storedCostume(name: string, picture: string, centerX: number, centerY: number): StoredCostume {
  return {
    assetId: idOf(picture),
    name,
    bitmapResolution: 1,
    md5ext: fileOf(picture),
    dataFormat: 'svg',
    rotationCenterX: centerX,
    rotationCenterY: centerY,
  }
}

/**
 * Spreading this copies only the outer object. The inner objects and arrays are shared by all
 * targets, also between projects, so they must not be changed in place.
 */
const emptyTarget = {
  variables: {},
  lists: {},
  broadcasts: {},
  blocks: {},
  comments: {},
  sounds: [],
  isLock: false,
}

/** The project that holds everything of a theme, set up for its game; the scripts are left to the student. */
export function sampleProject(themeId: string | number): ProjectDocument | undefined {
  const theme = themes.find(({ id }) => id === themeId)
  // The comparison is strict, so a numeric id never matches a theme and gives undefined.
  if (!theme) return undefined
  const { id, projectName, stageSize, backdrops, sprites } = theme
  const [width, height] = stageSize
  // Layer 0 puts the stage behind the sprites, which count from 1. Its backdrops are centred at
  // half the stage, 480 and 360 for 960 by 720, which fits pictures drawn at the size of the
  // stage.
  const stage: StoredTarget = {
    ...emptyTarget,
    id: `${id}-stage`,
    isStage: true,
    name: 'Stage',
    currentCostume: 0,
    costumes: Object.entries(backdrops).map(([name, picture]) =>
      storedCostume(name, picture, width / 2, height / 2),
    ),
    volume: 100,
    layerOrder: 0,
    tempo: 60,
    videoTransparency: 50,
    videoState: 'off',
  }
  // Ids and layers follow the place in the table: the seventh sprite of dinosaurs is dinosaurs-7
  // on layer 7. Moving an entry therefore changes both. A sprite without a size gets 100 percent.
  const actors = Object.entries(sprites).map(
    ([name, sprite], index): StoredTarget => ({
      ...emptyTarget,
      id: `${id}-${index + 1}`,
      isStage: false,
      name,
      currentCostume: 0,
      costumes: costumeNames(name, sprite).map(costume =>
        storedCostume(costume.name, costume.picture, centre, centre),
      ),
      volume: 100,
      layerOrder: index + 1,
      visible: true,
      x: sprite.x,
      y: sprite.y,
      size: sprite.size ?? 100,
      direction: 0,
      draggable: false,
      rotationStyle: 'all around',
    }),
  )
  return {
    name: projectName,
    stageSize,
    ideVersion: '3.6.0.61',
    isStageSizeLock: false,
    isHideLockBlocks: false,
    selectedTarget: actors.at(-1)!.id,
    targets: [stage, ...actors],
    recordMonitors: [],
    extensions: [],
    meta: { semver: '3.0.0', vm: '0.2.0', agent: navigator.userAgent },
  }
}
