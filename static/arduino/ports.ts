import { existsSync } from 'node:fs'
import { delimiter } from 'node:path'

const speed = 115_200

/** The names of the ports. Pseudo-terminals are never listed; `further` names some, offered while they exist. */
export async function listPorts(further = process.env.TAVOMI_SERIAL_PORTS ?? ''): Promise<string[]> {
  const { SerialPort } = await import('serialport')
  const ports = await SerialPort.list()
  const added = further.split(delimiter).filter(name => name && existsSync(name))
  return [...ports.map(({ path }) => path), ...added]
}

/** Whether the port can be opened. It is free again afterwards. */
export async function tryPort(name: string): Promise<void> {
  const { SerialPort } = await import('serialport')
  const port = new SerialPort({ path: name, baudRate: speed, autoOpen: false })
  await new Promise<void>((done, fail) => port.open(error => (error ? fail(error) : done())))
  await new Promise(done => port.close(done))
}
