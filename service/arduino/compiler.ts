import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { extname, join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'

const hardware = '/usr/share/arduino/hardware/arduino/avr'
const core = join(hardware, 'cores/arduino')
/** A sketch can keep the compiler busy for ever, or fill the memory. It ends with the tools that it has started. */
const run = (tool: string, options: string[]) =>
  promisify(execFile)('prlimit', ['--as=1000000000', 'timeout', '--signal=KILL', '30', tool, ...options])

const board = ['-mmcu=atmega328p', '-Os']
const common = [
  ...board,
  '-DF_CPU=16000000L',
  '-DARDUINO=10807',
  '-DARDUINO_AVR_UNO',
  '-DARDUINO_ARCH_AVR',
  // The C library has it only for newer languages than the core is written in.
  '-DDECIMAL_DIG=17',
  `-I${core}`,
  `-I${join(hardware, 'variants/standard')}`,
  '-ffunction-sections',
  '-fdata-sections',
  '-w',
]
/** What does not fit is refused here. The boot loader keeps its place, and texts and lists grow while a program runs. */
const room = { __TEXT_REGION_LENGTH__: 0x7e00, __DATA_REGION_LENGTH__: 0x6a0 }
const languages: Record<string, string[]> = {
  '.c': ['-std=gnu11'],
  '.cpp': ['-std=gnu++11', '-fno-exceptions', '-fno-threadsafe-statics'],
  '.S': ['-x', 'assembler-with-cpp'],
}

const compile = (source: string, result: string, ...options: string[]) =>
  run('avr-gcc', [...common, ...languages[extname(source)]!, '-c', source, '-o', result, ...options])

/** Where the board's libraries lie; a sketch may read nothing else of this computer. */
const libraries = [hardware, '/usr/lib/avr', '/usr/lib/gcc/avr']

/** Refuses a sketch that has read other files, or would let the assembler read some. */
async function checkReads(place: string): Promise<void> {
  const read = (await readFile(join(place, 'read'), 'utf8')).replace(/^.*?: |\\\n/g, '')
  const files = read
    .split(/(?<!\\)\s+/)
    .filter(Boolean)
    .map(file => file.replaceAll('\\ ', ' '))
  const isAllowed = (file: string) =>
    [place, ...libraries].some(folder => resolve(file).startsWith(folder + sep))
  const assembly = await readFile(join(place, 'sketch.s'), 'utf8')
  if (!files.every(isAllowed) || /\.(include|incbin|macro|irpc?|altmacro)\b/i.test(assembly))
    throw new Error('The sketch reads files that are not its own')
}

export const hasCompiler = () => existsSync(core)

/** Compiles sketches for the robot's board. The board's own library is compiled once and kept in the folder. */
export class Compiler {
  #library?: Promise<string>

  constructor(private readonly folder: string) {}

  /** The program as an Intel HEX text. */
  async compile(sketch: string): Promise<string> {
    await mkdir(this.folder, { recursive: true })
    this.#library ??= this.#makeLibrary()
    const library = await this.#library.catch(error => {
      this.#library = undefined
      throw error
    })
    const place = await mkdtemp(join(this.folder, 'job-'))
    const file = (name: string) => join(place, name)
    try {
      await writeFile(file('sketch.cpp'), sketch)
      await compile(file('sketch.cpp'), file('sketch.s'), '-S', '-MD', '-MF', file('read'))
      await checkReads(place)
      await run('avr-gcc', [...board, '-c', file('sketch.s'), '-o', file('sketch.o')])
      await run('avr-gcc', [
        ...board,
        '-Wl,--gc-sections',
        ...Object.entries(room).map(([name, bytes]) => `-Wl,--defsym=${name}=${bytes}`),
        file('sketch.o'),
        library,
        '-lm',
        '-o',
        file('program'),
      ])
      await run('avr-objcopy', ['-O', 'ihex', '-R', '.eeprom', file('program'), file('program.hex')])
      return await readFile(file('program.hex'), 'utf8')
    } finally {
      await rm(place, { recursive: true, force: true })
    }
  }

  async #makeLibrary(): Promise<string> {
    const library = join(this.folder, 'core.a')
    if (existsSync(library)) return library
    const place = await mkdtemp(join(this.folder, 'core-'))
    const sources = (await readdir(core)).filter(name => extname(name) in languages)
    const left = [...sources]
    const work = async () => {
      for (let name = left.pop(); name; name = left.pop())
        await compile(join(core, name), join(place, `${name}.o`))
    }
    await Promise.all(Array.from({ length: availableParallelism() }, work))
    await run('avr-ar', ['rcs', join(place, 'core.a'), ...sources.map(name => join(place, `${name}.o`))])
    await rename(join(place, 'core.a'), library)
    await rm(place, { recursive: true })
    return library
  }
}
