/** Chinese for every text of the IDE whose default wording is English. */
export const chinese: Record<string, string> = {
  'gui.gui.codeTab': '代码',
  'gui.gui.costumesTab': '造型',
  'gui.gui.backdropsTab': '背景',
  'gui.gui.soundsTab': '声音',
  'gui.controls.go': '运行',
  'gui.controls.stop': '停止',
  'gui.stageHeader.stageSizeLarge': '切换舞台大小',
  'gui.stageHeader.stageSizeFull': '进入全屏',
  'gui.stageHeader.stageSizeUnFull': '退出全屏',
  'gui.stageHeader.fullscreenControl': '全屏',
  'gui.spriteSelectorItem.contextMenuLock': '锁定',
  'gui.spriteSelectorItem.contextMenuUnlock': '解锁',
  'gui.webglModal.webgllink': '不支持WebGL',
  'gui.webglModal.description': '你的浏览器或电脑{webGlLink}，舞台无法显示。请换一个浏览器再试。',
  'gui.webglModal.description2': '你的电脑暂时{webGlLink}，舞台无法显示。请关闭其他程序后重新打开塔沃米优。',
}
