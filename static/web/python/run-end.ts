import { errorItem, type OutputItem, outputItem } from './terminal-text'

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

/** What an exception of Python means, in Chinese; an empty text for one that is not known here. */
function translateErrorName(name: string): string {
  return Object.hasOwn(errorTexts, name) ? errorTexts[name]! : ''
}

/**
 * The lines about the end of a program.
 * @param lastOutput cleaned text that holds the error message; an empty one explains nothing
 * @param lines number of lines of the text in the editor
 */
export function endItems(exitCode: number, lastOutput: string, lines: number): OutputItem[] {
  if (exitCode !== 1) return [outputItem('程序运行结束')]
  const meaning = translateErrorName(/\b[A-Za-z]*Error\b/.exec(lastOutput)?.[0] ?? '')
  const line = Number(/line\s(\d+)/.exec(lastOutput)?.[1] ?? Number.POSITIVE_INFINITY)
  const place = line <= lines ? `报错位置大概出现在运行文件的${line}行` : ''
  return [meaning, place].filter(Boolean).map(errorItem)
}
