/** Texts of the dialogs that publish and share a work. */
export const publishTexts = {
  shareTitle: '扫码分享',
  shareDescription: '微信扫码分享给朋友或查看自己的作品',
  pubName: '作品名称：',
  pubNameHolder: '给作品取个名字吧',
  pubProjectDes: '作品介绍：',
  pubDefDescription: '快来体验我的得意之作吧，来不及写介绍了，我的创意全在作品里面啦～',
  pubDescriptionHolder: '跟小伙伴讲讲你的创作心得吧！你是怎么想到做这个作品的？作品有什么用意？',
  pubProjectOpt: '操作说明：',
  pubDefOption: '快来体验我的得意之作吧，来不及写操作说明了～',
  pubOptionHolder: '跟小伙伴说说你的作品是怎么操作吧，需要按哪个按钮或者输入什么信息吗？游戏的规则是什么？',
  publishTitle: '发布作品',
  publishBtn: '发布',
}
