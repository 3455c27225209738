import type { FieldRecord } from './block-records'
import type { DrawableTarget } from './drawable-target'
import type { Scalar } from './variable'

export type MonitorMode = 'default' | 'large' | 'slider' | 'list'
export type MonitorValue = Scalar | readonly Scalar[]

/** What the stage shows of one reporter. Records are never changed, only replaced. */
export interface MonitorRecord {
  /** The monitored block's id; for a variable the variable's. */
  id: string
  targetId: string | null
  spriteName: string | null
  opcode: string
  params: Record<string, FieldRecord['value']>
  value: MonitorValue
  mode: MonitorMode
  sliderMin: number
  sliderMax: number
  /** Upper left corner in stage pixels; null until the monitor was placed. */
  x: number | null
  y: number | null
  /** Of a list; 0 means the usual size. */
  width: number
  height: number
  visible: boolean
}

export type MonitorChange = { [Key in keyof MonitorRecord]?: MonitorRecord[Key] | null } & { id: string }

/** Monitors by id, in the order in which they were made. */
export type MonitorMap = ReadonlyMap<string, MonitorRecord>

export function newMonitor(
  given: Partial<MonitorRecord> & Pick<MonitorRecord, 'id' | 'opcode'>,
): MonitorRecord {
  return {
    targetId: null,
    spriteName: null,
    params: {},
    value: '',
    mode: 'default',
    sliderMin: 0,
    sliderMax: 100,
    x: null,
    y: null,
    width: 0,
    height: 0,
    visible: true,
    ...given,
  }
}

/** The map with the given fields merged in; the same map when they change nothing. */
export function updateMonitor(monitors: MonitorMap, change: MonitorChange): MonitorMap {
  const record = monitors.get(change.id)
  if (!record) return monitors
  const given = Object.entries(change).filter(
    ([name, value]) => value != null && !sameValue(value, record[name as keyof MonitorRecord]),
  )
  if (given.length === 0) return monitors
  return new Map(monitors).set(change.id, { ...record, ...Object.fromEntries(given) })
}

/** Compared by value. Lists are new ones after each change, so their items need not be looked at. */
export function sameMonitors(some: MonitorMap, others: MonitorMap): boolean {
  if (some === others) return true
  if (some.size !== others.size) return false
  const records = [...others.values()]
  return [...some.values()].every((record, index) => {
    const other = records[index]!
    return (
      record === other ||
      Object.entries(record).every(([name, value]) => sameValue(value, other[name as keyof MonitorRecord]))
    )
  })
}

function sameValue(some: unknown, other: unknown): boolean {
  if (Object.is(some, other)) return true
  if (Array.isArray(some)) return Array.isArray(other) && some.length === 0 && other.length === 0
  if (typeof some !== 'object' || typeof other !== 'object' || !some || !other) return false
  const names = Object.keys(some)
  return (
    names.length === Object.keys(other).length &&
    names.every(name => (some as Record<string, unknown>)[name] === (other as Record<string, unknown>)[name])
  )
}

/** The first of these that has the variable for itself alone. The stage's are everybody's, and have no owner. */
export function ownerOfVariable(
  variableId: string,
  targets: Iterable<DrawableTarget | undefined>,
): DrawableTarget | undefined {
  for (const target of targets)
    if (target && !target.isStage && Object.hasOwn(target.variables, variableId)) return target
  return undefined
}
