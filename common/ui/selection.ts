import type { ComputedRef, InjectionKey } from 'vue'

/** Whether a checkbox group has no member selected (0), all (1) or some (2). */
export type AllState = 0 | 1 | 2

export function allState(selected: number, members: number): AllState {
  if (!selected) return 0
  return selected === members ? 1 : 2
}

export interface CheckboxMember {
  key: unknown
  element(): Node | null
}

export interface CheckboxGroup {
  selected: ComputedRef<unknown[]>
  /** Hands back what takes the member out again. */
  join(member: CheckboxMember): () => void
  press(key: unknown): void
}

export interface RadioGroup {
  value: ComputedRef<unknown>
  press(key: string): void
}

export const checkboxGroup: InjectionKey<CheckboxGroup> = Symbol('checkbox group')
export const radioGroup: InjectionKey<RadioGroup> = Symbol('radio group')
