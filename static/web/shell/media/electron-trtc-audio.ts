import { defineComponent, onBeforeUnmount, onMounted, type PropType } from 'vue'
import type { ClassMember, ClassroomRtc } from './classroom-rtc'

/** Draws nothing: as long as it stands, the member can be heard. The teacher stays audible afterwards. */
export const ElectronTrtcAudio = defineComponent({
  props: {
    member: { type: Object as PropType<ClassMember | null>, default: null },
    webrtc: { type: Object as PropType<ClassroomRtc | null>, default: null },
  },
  setup(props) {
    const { member } = props
    onMounted(() => {
      if (member) props.webrtc?.unmuteAudio(member.id)
    })
    onBeforeUnmount(() => {
      if (member && !member.isTeacher) props.webrtc?.muteAudio(member.id)
    })
    return () => null
  },
})
