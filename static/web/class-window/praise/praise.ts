import { reactive, ref } from 'vue'

/** The student is being praised for an answer or a homework: the next praise waits. */
export const isPraised = ref(false)

/** Which praise is still to send its stars to where they are counted. */
export const starsComing = reactive({ answer: false, work: false })
