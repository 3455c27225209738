/** Chinese for every text of the IDE whose default wording is English. */
export const chinese: Record<string, string> = {
  'gui.gui.codeTab': '代码',
  'gui.gui.costumesTab': '造型',
  'gui.gui.backdropsTab': '背景',
  'gui.gui.soundsTab': '声音',
  'gui.menuBar.file': '文件',
  'gui.menuBar.edit': '编辑',
  'gui.menuBar.restore': '恢复删除',
  'gui.menuBar.restoreSprite': '恢复删除的角色',
  'gui.menuBar.restoreCostume': '恢复删除的造型',
  'gui.menuBar.restoreSound': '恢复删除的声音',
  'gui.webglModal.webgllink': '不支持WebGL',
  'gui.webglModal.description': '你的浏览器或电脑{webGlLink}，舞台无法显示。请换一个浏览器再试。',
  'gui.webglModal.description2': '你的电脑暂时{webGlLink}，舞台无法显示。请关闭其他程序后重新打开塔沃米优。',
}
