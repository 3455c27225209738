/*
 * Tells which published form a parsed document has, by small checks built out of each other. A
 * check returns a problem with its path, such as project.targets[0].name should be text, or
 * undefined when the value fits, so checks can be chained with ??. The newer form is tried first
 * and the older one only when that fails. Keys that no check mentions are let through, so a
 * document that passes may still hold unexpected values there.
 */
import type { ProjectDocument, StoredTarget } from './document'

/** Why a document is neither form of project; the screens get it as JSON text. */
export interface ValidationError {
  validationError: string
  /**
   * Holds one problem at most, since checking reports just the first.
   */
  sb3Errors: string[]
  /**
   * Empty when the document does fit the older form but the caller did not allow that form.
   */
  sb2Errors: string[]
}

/** Says where a value is not as it should be, or nothing. */
type Check = (value: unknown, path: string) => string | undefined

const is =
  (what: string, test: (value: unknown) => boolean): Check =>
  (value, path) =>
    test(value) ? undefined : `${path} should be ${what}`

const text = is('text', value => typeof value === 'string')
const number = is('a number', value => typeof value === 'number')
/** JSON writes null for what is no finite number. */
const numberOrNone = is('a number', value => value === null || typeof value === 'number')
const flag = is('true or false', value => typeof value === 'boolean')
/**
 * A missing value passes too, and so does true or false: only objects and lists are refused.
 */
const plainValue = is('a text or a number', value => value === null || typeof value !== 'object')
const anything: Check = () => undefined

/** Anything, but not without end: whoever writes or copies it goes down into it. */
const shallow =
  (levels = 50): Check =>
  (value, path) => {
    if (typeof value !== 'object' || value === null) return undefined
    // An object at the last level is refused even when it is empty. With one level, {a: 1} passes,
    // while {a: {}} gives path.a should end.
    if (levels === 0) return `${path} should end`
    return first(Object.entries(value).map(([key, entry]) => shallow(levels - 1)(entry, `${path}.${key}`)))
  }

const orNull =
  (check: Check): Check =>
  (value, path) =>
    value === null ? undefined : check(value, path)

/**
 * Picks the problem to report. The lists passed in come from map, so all of their checks have run
 * by then.
 */
function first(problems: Iterable<string | undefined>): string | undefined {
  for (const problem of problems) if (problem) return problem
  return undefined
}

function isRecord(value: unknown): value is Record<string, unknown> {
  // Lists and null are objects to typeof as well, so both are ruled out by hand.
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * The second check runs only if the first found nothing, so it may rely on what the first made
 * sure of.
 */
const both =
  (one: Check, other: Check): Check =>
  (value, path) =>
    one(value, path) ?? other(value, path)

const list =
  (item: Check, atLeast = 0): Check =>
  (value, path) => {
    if (!Array.isArray(value)) return `${path} should be a list`
    if (value.length < atLeast) return `${path} should hold at least ${atLeast}`
    return first(value.map((entry, index) => item(entry, `${path}[${index}]`)))
  }

const map =
  (item: Check): Check =>
  (value, path) =>
    isRecord(value)
      ? first(Object.entries(value).map(([key, entry]) => item(entry, `${path}.${key}`)))
      : `${path} should be a record`

/** The first entries of a list; further ones may follow. */
const tuple =
  (...items: Check[]): Check =>
  (value, path) =>
    Array.isArray(value)
      ? first(items.map((item, index) => item(value[index], `${path}[${index}]`)))
      : `${path} should be a list`

/**
 * Needed keys are checked even when missing, allowed ones only when present. A null counts as
 * present, which is why some allowed keys take orNull or numberOrNone.
 */
const record =
  (needed: Record<string, Check>, allowed: Record<string, Check> = {}): Check =>
  (value, path) => {
    if (!isRecord(value)) return `${path} should be a record`
    return (
      first(Object.entries(needed).map(([key, check]) => check(value[key], `${path}.${key}`))) ??
      first(
        Object.entries(allowed).map(([key, check]) =>
          value[key] === undefined ? undefined : check(value[key], `${path}.${key}`),
        ),
      )
    )
  }

/**
 * Only the first two entries are looked at; an id or a position after them goes unchecked.
 */
const compactBlock = tuple(number, plainValue)
const inputElement: Check = (value, path) =>
  value === undefined || value === null || typeof value === 'string' ? undefined : compactBlock(value, path)
/**
 * A target's blocks may mix both forms, so the form is chosen for each block.
 */
const block: Check = (value, path) =>
  Array.isArray(value)
    ? compactBlock(value, path)
    : record(
        { opcode: text },
        {
          next: orNull(text),
          parent: orNull(text),
          inputs: map(tuple(number, inputElement, inputElement)),
          fields: map(tuple(plainValue)),
          mutation: both(record({}), shallow()),
        },
      )(value, path)

/**
 * Costumes are the one thing a target cannot do without, and there must be at least one. A target
 * without blocks or a name passes here.
 */
const target = record(
  { costumes: list(record({ assetId: text, name: text }, { dataFormat: text, md5ext: text }), 1) },
  {
    id: text,
    name: text,
    isStage: flag,
    variables: map(tuple(text, plainValue)),
    lists: map(tuple(text, list(plainValue))),
    broadcasts: map(text),
    blocks: map(block),
    comments: map(record({ text })),
    sounds: list(record({ assetId: text, name: text }, { dataFormat: text, md5ext: text })),
    currentCostume: numberOrNone,
    layerOrder: numberOrNone,
    x: numberOrNone,
    y: numberOrNone,
    size: numberOrNone,
    direction: numberOrNone,
    visible: flag,
    rotationStyle: text,
  },
)

const project = record(
  { targets: list(target) },
  {
    stageSize: tuple(number, number),
    name: text,
    cloudVariable: map(map(tuple(text))),
    recordMonitors: list(record({ id: text, opcode: text }, { params: map(shallow()) })),
    workspaceMetrics: map(shallow()),
  },
)

/**
 * Relies on the project check having passed, or targets might not be a list. A stage with a
 * missing or empty name is not counted, so a lone unnamed one is refused.
 */
const oneStage: Check = value =>
  (value as ProjectDocument).targets.filter(({ isStage, name }) => isStage && name).length === 1
    ? undefined
    : 'project.targets should hold one stage'

const oldTarget = {
  objName: text,
  costumes: list(record({ costumeName: text }), 1),
}
const oldLists = {
  sounds: list(record({ soundName: text })),
  scripts: list(tuple(number, number, list(anything))),
  variables: list(record({ name: text })),
  lists: list(record({ listName: text })),
}
const oldSprite = record(oldTarget, oldLists)
/**
 * Children only have to be records; what they hold is not looked at.
 */
const oldProject = record(oldTarget, { ...oldLists, children: list(record({})) })

/** Tells the published form of a document, 2 or 3, and throws a {@link ValidationError} when it is neither. */
export function checkDocument(document: unknown, isSprite: boolean, maybeOld: boolean): 2 | 3 {
  // A sprite is a single target and needs no stage, but it must have a name.
  const newer = isSprite
    ? namedTarget(document)
    : (project(document, 'project') ?? oneStage(document, 'project'))
  if (!newer) return 3
  const older = isSprite ? oldSprite(document, 'sprite') : oldProject(document, 'project')
  // A document that fits the older form is still refused when the caller rules that form out.
  if (!older && maybeOld) return 2
  const error: ValidationError = {
    validationError: 'Could not parse as a valid SB2 or SB3 project.',
    sb3Errors: [newer],
    sb2Errors: older ? [older] : [],
  }
  // A plain object is thrown, not an Error, so whoever catches it finds no message or stack.
  throw error
}

/**
 * The name is read only after the target check has found a record, so null never gets that far.
 */
function namedTarget(document: unknown): string | undefined {
  return target(document, 'sprite') ?? text((document as StoredTarget).name, 'sprite.name')
}
