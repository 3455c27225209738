/**
 * The chat's emoticons, as they stand in the sheet: the word that travels in brackets, and its picture in
 * `static/web/public/img/emotions/`, cut out of `emotions.svg`.
 */
const pictures = {
  惊讶: '0',
  撇嘴: '1',
  色: '2',
  发呆: '3',
  得意: '4',
  流泪: '5',
  害羞: '6',
  闭嘴: '7',
  睡: '8',
  大哭: '9',
  尴尬: '10',
  发怒: '11',
  调皮: '12',
  龇牙: '13',
  微笑: '14',
  难过: '15',
  酷: '16',
  冷汗: '17',
  抓狂: '18',
  吐: '19',
  偷笑: '20',
  可爱: '21',
  白眼: '22',
  傲慢: '23',
  饿: '24',
  困: '25',
  惊恐: '26',
  流汗: '27',
  憨笑: '28',
  大兵: '29',
  奋斗: '30',
  咒骂: '31',
  疑问: '32',
  嘘: '33',
  晕: '34',
  努力: 'fitting',
  OK: 'OK',
  爱你: '爱你',
  笔芯: '笔芯',
  不对: '不对',
  点赞: '点赞',
  鼓掌: '鼓掌',
  加油: '加油',
  玫瑰: '玫瑰',
  亲亲: '亲亲',
  亲嘴: '亲嘴',
  太阳: '太阳',
  晚安: '晚安',
  拥抱: '拥抱',
  再见: '再见',
}

export const emoticons = Object.entries(pictures).map(([word, picture]) => ({
  label: `[${word}]`,
  picture: `./img/emotions/${picture}.png`,
}))

/** The picture that a bracketed word stands for, if any. */
export function emoticonPicture(label: string): string | undefined {
  return emoticons.find(emoticon => emoticon.label === label)?.picture
}
