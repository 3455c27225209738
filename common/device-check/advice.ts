/** What the student can do about a computer with little memory, by the level of its memory. */
export const memoryAdvice: Partial<Record<number, string>> = {
  2: '内存偏小，建议在上课时，关闭其他应用，节省资源消耗',
  3: '内存不足，将极有可能影响上课质量，建议更换性能更强的设备上课',
}

export const cpuAdvice = '建议在上课时关闭电脑底部多余应用，降低CPU使用率'
