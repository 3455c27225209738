import { defineComponent, onBeforeUnmount, onMounted, type PropType } from 'vue'
import type { ClassMember } from '../classroom-controller'
import { useScratchStore } from '../stores/scratch'

/** Draws nothing: as long as it stands, the member can be heard. The teacher stays audible afterwards. */
export const ElectronTrtcAudio = defineComponent({
  props: { member: { type: Object as PropType<ClassMember | null>, default: null } },
  setup({ member }) {
    const scratch = useScratchStore()
    onMounted(() => {
      if (member) scratch.scratchController?.webrtc?.unmuteAudio(member.id)
    })
    onBeforeUnmount(() => {
      if (member && !member.isTeacher) scratch.scratchController?.webrtc?.muteAudio(member.id)
    })
    return () => null
  },
})
