const fileName = /^(?!\.|(con|prn|aux|nul|com\d|lpt\d)(\.|$))[^\\/:*?"<>|\p{Cc}]{1,200}(?<![. ])$/iu

/** Whether every system takes this as the name of a file in a folder. */
export function isFileName(name: string): boolean {
  return fileName.test(name)
}
