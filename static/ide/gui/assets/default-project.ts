/*
 * Holds two project documents as plain data: the default one, with a sprite that moves and changes
 * its costume, and an empty one with a blank stage. Small builders supply what would be tedious to
 * write by hand: stageWith and bitmap fill in the usual properties, and loopScript derives the
 * links between the blocks of a script. All of it is put together once, when the module loads, and
 * both documents share the same meta object, so whoever wants to change a document should work on
 * a copy.
 */
import type { ProjectDocument, StoredBlock, StoredTarget } from '#ide/vm/file/document'
import { emptyPictureId } from './empty-costume'

/**
 * These ids tie the costumes below to their pictures: the built-in assets are stored under the
 * same constants.
 */
export const defaultBackdropId = 'ea9add386527c6bd890a757b82701d65'
export const colaPose1Id = 'e6b744e467a7d97fad4cc43bef5fa73e'
export const colaPose2Id = 'd38063480ca0eb73d0f3c31dc1642fa8'

const meta = { semver: '3.0.0', vm: '0.2.0', agent: 'Mozilla/5.0 (X11; Linux x86_64) Chrome/120.0.0.0' }

function stageWith(costume: StoredTarget['costumes'][number]): StoredTarget {
  return {
    isStage: true,
    name: 'Stage',
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    comments: {},
    currentCostume: 0,
    costumes: [costume],
    sounds: [],
    volume: 100,
    layerOrder: 0,
    tempo: 60,
    videoTransparency: 50,
    videoState: 'off',
  }
}

function bitmap(name: string, assetId: string, centerX: number, centerY: number) {
  return {
    assetId,
    name,
    bitmapResolution: 1,
    md5ext: `${assetId}.png`,
    dataFormat: 'png',
    rotationCenterX: centerX,
    rotationCenterY: centerY,
  }
}

/** A script as the blocks that stand in it, each with its id; an object's keys are the block ids. */
function loopScript(hat: string, loop: string, x: number, y: number, body: Record<string, StoredBlock>) {
  // The order of the keys is the order of the script. Objects keep it for names like "colaUp", but
  // keys that look like whole numbers would move to the front. The body needs at least one block,
  // as the loop points to the first.
  const ids = Object.keys(body)
  const blocks: Record<string, StoredBlock> = {
    [hat]: { opcode: 'event_whenflagclicked', next: loop, parent: null, topLevel: true, shadow: false, x, y },
    [loop]: {
      opcode: 'control_forever',
      next: null,
      parent: hat,
      inputs: { SUBSTACK: [2, ids[0]!] },
      topLevel: false,
      shadow: false,
    },
  }
  // Each block points to its neighbours: colaPose2 has the loop as its parent and colaWait2 as its
  // next, while colaWait1 comes last and has no next. The spread makes a copy, without which the
  // shared wait block, used twice in one script, would end up with the links of its last place.
  for (const [index, id] of ids.entries()) {
    blocks[id] = {
      ...body[id]!,
      next: ids[index + 1] ?? null,
      parent: ids[index - 1] ?? loop,
      topLevel: false,
      shadow: false,
    }
  }
  // Lets the short definitions leave out empty inputs and fields. Only the copies made above are
  // filled in.
  for (const block of Object.values(blocks)) {
    block.inputs ??= {}
    block.fields ??= {}
  }
  return blocks
}

/**
 * Glides for one second to x 0 and the given y; numbers are written as text.
 */
function glide(y: number): StoredBlock {
  return {
    opcode: 'motion_glidesecstoxy',
    inputs: { SECS: [1, [4, '1']], X: [1, [4, '0']], Y: [1, [4, `${y}`]] },
  }
}

const wait: StoredBlock = { opcode: 'control_wait', inputs: { DURATION: [1, [5, '0.5']] } }

/**
 * The menu inside a block that switches the costume. It is no step of the script, so it is added
 * beside loopScript's result and names its parent itself. That parent's COSTUME input must in turn
 * hold this block's id, and the name must be that of one of the sprite's costumes.
 */
function costumeMenu(name: string, parent: string): StoredBlock {
  return {
    opcode: 'looks_costume',
    next: null,
    parent,
    inputs: {},
    fields: { COSTUME: [name] },
    topLevel: false,
    shadow: true,
  }
}

/**
 * Both scripts start with the flag and run side by side: one glides between y 100 and y -20, the
 * other changes the costume every half second. It begins with the second costume because the
 * sprite already wears the first. All blocks land in one object, so an id used twice would
 * overwrite a block.
 */
const cola: StoredTarget = {
  isStage: false,
  name: '可乐',
  variables: {},
  lists: {},
  broadcasts: {},
  blocks: {
    ...loopScript('colaFlag1', 'colaLoop1', 60, 60, { colaUp: glide(100), colaDown: glide(-20) }),
    ...loopScript('colaFlag2', 'colaLoop2', 60, 360, {
      colaPose2: { opcode: 'looks_switchcostumeto', inputs: { COSTUME: [1, 'colaMenu2'] } },
      colaWait2: wait,
      colaPose1: { opcode: 'looks_switchcostumeto', inputs: { COSTUME: [1, 'colaMenu1'] } },
      colaWait1: wait,
    }),
    colaMenu2: costumeMenu('可乐2', 'colaPose2'),
    colaMenu1: costumeMenu('可乐1', 'colaPose1'),
  },
  comments: {},
  currentCostume: 0,
  costumes: [bitmap('可乐1', colaPose1Id, 84, 79), bitmap('可乐2', colaPose2Id, 84, 79)],
  sounds: [],
  isLock: false,
  volume: 100,
  layerOrder: 1,
  visible: true,
  x: 0,
  y: 0,
  size: 100,
  direction: 0,
  draggable: false,
  rotationStyle: 'all around',
}

/** What the IDE opens when no project is named, and after a project that cannot be loaded. */
export const defaultProjectDocument: ProjectDocument & { monitors: never[] } = {
  name: '我的趣味作品',
  stageSize: [960, 720],
  ideVersion: 'ideVersion',
  isStageSizeLock: false,
  targets: [{ ...stageWith(bitmap('默认场景', defaultBackdropId, 800, 500)), isLock: false }, cola],
  extensions: [],
  monitors: [],
  meta,
}

/** What "新建" opens: a white stage. */
export const emptyProject: ProjectDocument = {
  name: '我的趣味作品',
  stageSize: [960, 720],
  ideVersion: 'ideVersion',
  targets: [
    stageWith({
      assetId: emptyPictureId,
      name: 'backdrop1',
      md5ext: `${emptyPictureId}.svg`,
      dataFormat: 'svg',
      rotationCenterX: 240,
      rotationCenterY: 180,
    }),
  ],
  extensions: [],
  meta,
}
