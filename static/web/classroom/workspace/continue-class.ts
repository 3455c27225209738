import { reactive } from 'vue'

/** The dialog that praises a passed work before the lesson goes on, as its component draws it. */
export const continueClass = reactive({
  visible: false,
  starNum: 0,
  /** The lesson's video follows. */
  isShowVideo: true,
})

export function showContinueClass(starNum = 0, isShowVideo = true): void {
  if (!continueClass.visible) Object.assign(continueClass, { visible: true, starNum, isShowVideo })
}
