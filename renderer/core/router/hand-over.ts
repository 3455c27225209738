type Handed = Record<string, unknown>

const records = new Map<string, Handed>()

/** Gives the next visit of a route what must not show in the address. A reload forgets it. */
export function handOver(route: string, record: Handed): void {
  records.set(route, record)
}

export function handedOver<Record extends object = Handed>(route: string): Partial<Record> {
  return (records.get(route) ?? {}) as Partial<Record>
}

/** Called when the student leaves a route. */
export function endVisit(route: string): void {
  records.delete(route)
}
