const errorTexts: Record<string, string> = {
  AssertionError: '断言语句失败',
  AttributeError: '未知对象属性',
  EOFError: '文件末尾错误',
  FloatingPointError: '浮点计算错误',
  ImportError: '导入模块失败',
  IndentationError: '缩进错误',
  IndexError: '索引超出范围',
  KeyError: '键在字典中不存在',
  MemoryError: '内存溢出',
  NameError: '变量未定义',
  NotImplementedError: '尚未实现的方法',
  OSError: '操作系统异常',
  OverflowError: '超出最大限制',
  ReferenceError: '引用错误',
  RuntimeError: '运行错误',
  StopIteration: '迭代器没有更多的值',
  SyntaxError: '语法错误',
  TabError: 'Tab与空格混合使用',
  SystemError: '编译器系统错误',
  SystemExit: '编译器进程被关闭',
  TypeError: '数据类型错误',
  UnboundLocalError: '访问未初始化的本地变量',
  UnicodeError: 'Unicode相关的错误',
  UnicodeEncodeError: 'Unicode编码错误',
  UnicodeDecodeError: 'Unicode解码错误',
  UnicodeTranslateError: 'Unicode转换错误',
  ValueError: '无效参数',
  ZeroDivisionError: '除数为零',
  ModuleNotFoundError: '没有相对应的模块引用',
}

/** A line about the end of a program. */
export interface EndLine {
  text: string
  isError?: boolean
}

/**
 * The lines about the end of a program.
 * @param output what it has printed; an empty text explains nothing
 * @param route of its file, which has so many lines in the editor
 */
export function endLines(exitCode: number, output: string, route: string, lineCount: number): EndLine[] {
  if (exitCode !== 1) return [{ text: '程序运行结束' }]
  const { name = '', line } = lastTraceback(output.split('\n'), route)
  const meaning = Object.hasOwn(errorTexts, name) ? errorTexts[name]! : ''
  const place = line && line <= lineCount ? `报错位置大概出现在运行文件的${line}行` : ''
  return [meaning, place].filter(Boolean).map(text => ({ text, isError: true }))
}

const call = /^\s+File "(.+)", line (\d+)/

/** The error that ended the program, and the line of its file that has come to it. */
function lastTraceback(lines: string[], route: string): { name?: string; line?: number } {
  const last = lines.findLastIndex(line => call.test(line))
  if (last < 0) return {}
  const first = lines.findLastIndex((line, index) => index < last && !/^\s/.test(line)) + 1
  const isOwn = (file: string) => `/${file.replaceAll('\\', '/')}`.endsWith(`/${route}`)
  const own = lines
    .slice(first, last + 1)
    .map(line => call.exec(line))
    .findLast(found => found && isOwn(found[1]!))
  // Below the last call stand its line of the program, indented, and the error.
  const error = lines.slice(last + 1).find(line => /^\S/.test(line))
  return {
    name: /^[\w.]+/
      .exec(error ?? '')?.[0]
      .split('.')
      .at(-1),
    line: own ? Number(own[2]) : undefined,
  }
}
