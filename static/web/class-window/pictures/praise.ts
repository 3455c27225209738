import { ref } from 'vue'

/** The student is being praised for an answer or a homework: the next praise waits. */
export const isPraised = ref(false)
