import type { InjectionKey } from 'vue'

/** Pictures tell the question's box that they load. */
export const loadsPicture: InjectionKey<(loaded: Promise<unknown>) => void> = Symbol('loads picture')

/** Whether a picture opens large at a double press. */
export const opensPictures: InjectionKey<boolean> = Symbol('opens pictures')
