/**
 * The chat's emoticons in the order of their codes; the pictures of the later ones are named after their words. They
 * lie in `static/web/public/`, cut out of the sheet `emotions.svg`.
 */
const words =
  '惊讶 撇嘴 色 发呆 得意 流泪 害羞 闭嘴 睡 大哭 尴尬 发怒 调皮 龇牙 微笑 难过 酷 冷汗 抓狂 吐 偷笑 可爱 白眼 傲慢 饿 困 惊恐 流汗 憨笑 大兵 奋斗 咒骂 疑问 嘘 晕 努力 OK 爱你 笔芯 不对 点赞 鼓掌 加油 玫瑰 亲亲 亲嘴 太阳 晚安 拥抱 再见'.split(
    ' ',
  )
const firstNamed = 35

function picture(word: string, code: number): string {
  if (code < firstNamed) return String(code)
  return word === '努力' ? 'fitting' : word
}

/** Label and picture by code, from "0" on. */
export const Emotions: Record<string, [label: string, picture: string]> = Object.fromEntries(
  words.map((word, code) => [String(code), [`[${word}]`, `./img/emotions/${picture(word, code)}.png`]]),
)

/** Code by label. */
export const EmotionPicDataIndex: Record<string, string> = Object.fromEntries(
  Object.entries(Emotions).map(([code, [label]]) => [label, code]),
)

/** The picture that a bracketed word stands for, if any. */
export function emotionPicture(label: string): string | undefined {
  const code = Object.hasOwn(EmotionPicDataIndex, label) ? EmotionPicDataIndex[label] : undefined
  return code === undefined ? undefined : Emotions[code]![1]
}
