export type CloudValue = string | number | (string | number)[]

/** Whose value it is: a work's, and for private kinds a student's. */
export interface Place {
  work: string
  variable: string
  /** Missing where all students share one value. */
  student?: string
}

const keyOf = ({ work, variable, student }: Place) => JSON.stringify([work, variable, student])

/** What reads as a number is kept as one. */
export function plainValue(text = ''): string | number {
  const number = Number(text)
  return text !== '' && String(number) === text ? number : text
}

type Change = (before: CloudValue, first: string | undefined, second: string | undefined) => CloudValue

const onList =
  (
    change: (items: (string | number)[], first: string | undefined, second: string | undefined) => void,
  ): Change =>
  (before, first, second) => {
    const items = Array.isArray(before) ? [...before] : []
    change(items, first, second)
    return items
  }

const isPlace = (items: unknown[], place: number) => place >= 1 && place <= items.length

/** What each operation makes of a value; places in lists count from 1. Spelled so by the real server. */
export const changes: Record<string, Change> = {
  var_set: (_before, value) => plainValue(value),
  var_add: (before, amount) => (Number(before) || 0) + (Number(amount) || 0),
  list_append: onList((items, item) => items.push(plainValue(item))),
  list_delete_all: () => [],
  list_delete_index: onList((items, index) => {
    if (isPlace(items, Number(index))) items.splice(Number(index) - 1, 1)
  }),
  list_insert_index: onList((items, index, item) => {
    if (Number(index) === items.length + 1 || isPlace(items, Number(index)))
      items.splice(Number(index) - 1, 0, plainValue(item))
  }),
  list_replace_index: onList((items, index, item) => {
    if (isPlace(items, Number(index))) items[Number(index) - 1] = plainValue(item)
  }),
}

/** The cloud values of all works. */
export class CloudValues {
  constructor(readonly records: Record<string, CloudValue>) {}

  get(place: Place, isList = false): CloudValue {
    return this.records[keyOf(place)] ?? (isList ? [] : 0)
  }

  set(place: Place, value: CloudValue): void {
    this.records[keyOf(place)] = value
  }

  /** With the values of all students. */
  delete(work: string, variable: string): void {
    for (const { place } of this.#of(work, variable)) delete this.records[keyOf(place)]
  }

  /** What each student has, highest first. */
  ranking(work: string, variable: string, lowestFirst: boolean): { student: string; value: CloudValue }[] {
    const sign = lowestFirst ? 1 : -1
    return this.#of(work, variable)
      .flatMap(({ place: { student }, value }) => (student === undefined ? [] : { student, value }))
      .sort((one, other) => sign * ((Number(one.value) || 0) - (Number(other.value) || 0)))
  }

  #of(work: string, variable: string): { place: Place; value: CloudValue }[] {
    return Object.entries(this.records).flatMap(([key, value]) => {
      const [ownWork, ownVariable, student] = JSON.parse(key) as (string | undefined | null)[]
      if (ownWork !== work || ownVariable !== variable) return []
      return { place: { work, variable, student: student ?? undefined }, value }
    })
  }
}
