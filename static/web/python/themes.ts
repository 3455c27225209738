export interface CodeTheme {
  name: string
  title: string
  dark?: boolean
}

/** The looks of the code, the usual one first. Their colours stand in `code-themes.css`. */
export const themeStyleList: readonly CodeTheme[] = [
  { name: 'tavomi2', title: '代码米优' },
  { name: 'tavomi', title: '时光编码' },
  { name: 'xcode', title: '怦然芯动' },
  { name: 'dracula', title: '黑客帝国', dark: true },
  { name: 'cobalt', title: '盗梦空间', dark: true },
]

const key = 'editorTheme'

/** The theme that the student has chosen. A record without a title counts as none. */
export function storedTheme(): CodeTheme {
  try {
    const { name, title } = JSON.parse(localStorage.getItem(key) ?? '{}')
    return (title && themeStyleList.find(theme => theme.name === name)) || themeStyleList[0]!
  } catch {
    return themeStyleList[0]!
  }
}

export function storeTheme({ name, title }: CodeTheme): void {
  localStorage.setItem(key, JSON.stringify({ name, title }))
}
