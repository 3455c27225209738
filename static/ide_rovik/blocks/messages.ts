/** Texts that the shared tables of the blocks lack, by locale. */
export const robotMessages = {
  en: {
    ROVIK_BUZZER_CUSTOM: 'Play tone on note %1 Hz %2 ms',
    ROVIK_COLOR_SELECT: 'Set LED %1 colour %2 ',
  },
  'zh-cn': {
    ROVIK_BUZZER_CUSTOM: '播放音调 %1 赫兹 %2 毫秒',
    ROVIK_COLOR_SELECT: '设置彩灯 %1 颜色 %2 ',
  },
}
