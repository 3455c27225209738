/** Whether something that comes from outside is what its type says. */
export type Shape<Value> = (value: unknown) => value is Value

export const isText: Shape<string> = value => typeof value === 'string'
export const isNumber: Shape<number> = (value): value is number => Number.isFinite(value)

export const listOf =
  <Item>(isItem: Shape<Item>): Shape<Item[]> =>
  (value): value is Item[] =>
    Array.isArray(value) && value.every(isItem)

/** May be missing. */
export const perhaps =
  <Value>(isValue: Shape<Value>): Shape<Value | undefined> =>
  (value): value is Value | undefined =>
    value === undefined || isValue(value)

/** What else it holds does not matter. */
export const recordOf =
  <Fields extends object>(fields: { [Name in keyof Fields]-?: Shape<Fields[Name]> }): Shape<Fields> =>
  (value): value is Fields =>
    typeof value === 'object' &&
    value !== null &&
    Object.entries<Shape<unknown>>(fields).every(([name, isField]) => isField(Reflect.get(value, name)))
