import { shallowRef } from 'vue'

/** Where a new star is on its way to the student's others; unset while none flies. */
export const flyingStar = shallowRef<{ left: string; top: string }>()
