/** Every event names its class, under one of two names. */
export function classIdIn(data: object): string {
  const { class_id, id = class_id } = data as { class_id?: unknown; id?: unknown }
  return String(id)
}
