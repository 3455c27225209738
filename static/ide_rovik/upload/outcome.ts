/** How an upload has ended: what the student reads, and what the log gets. */
export interface Outcome {
  alert: string
  message: string
  code: 0 | 1
}

export interface UploadEnd {
  port: string
  /** All that the uploader has written of its progress. */
  output: string
  /** Missing when it had not ended after the longest time. */
  exitCode?: number
}

/** Failed runs close with the same line as good ones, so that only the exit code tells a success. */
export function uploadOutcome({ port, output, exitCode }: UploadEnd, cost: number): Outcome {
  if (exitCode === 0) {
    const message = `上传Rovik成功：${output}; cost: ${cost}`
    return { alert: '上传成功，可以启动小机器人了', message, code: 0 }
  }
  const portFailed = `上传失败，串口${port}不可用，请换个串口试试`
  if (output.includes('Permission denied'))
    return { alert: portFailed, message: `上传程序无权限，上传Rovik失败：${output}`, code: 0 }
  if (/can't open device|cannot open port|programmer is not responding/.test(output))
    return { alert: portFailed, message: `串口不可用，上传Rovik失败：${output}`, code: 0 }
  if (exitCode === undefined)
    return { alert: '上传失败，请检查连线后再重试', message: `上传Rovik超时：${output}`, code: 1 }
  return { alert: '代码上传失败，请检查连线后重试', message: `上传Rovik失败：${output}`, code: 1 }
}
