/** Bytes of a picture or sound that is used without a question. */
export const SRC_MAX_SIZE = 1_048_576
/** Asked before a larger one is used. */
export const maxSizeAlertMsg = '素材文件太大，确定压缩素材后再使用？'
/** Seconds of a sound. */
export const AUDIO_MAX_DURATION = 10
