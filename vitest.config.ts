import react from '@vitejs/plugin-react'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import LessonsFirst from './test/harness/lessons-first.ts'

const plugins = [vue(), react()]
// The browser names downloads by the locale: without UTF-8 no Chinese name survives.
const env = { TZ: 'Asia/Shanghai', LC_ALL: 'C.UTF-8' }
/** It is always about noon for the application: lessons that begin soon would else fall on the next day now and then. */
const eastOfGreenwich = 12 - new Date().getUTCHours()
const noon = { ...env, TZ: `Etc/GMT${eastOfGreenwich > 0 ? '-' : '+'}${Math.abs(eastOfGreenwich)}` }
const ignored = ['node_modules/**', 'dist/**']

export default defineConfig({
  plugins,
  test: {
    env,
    sequence: { sequencer: LessonsFirst },
    reporters: ['default', './test/harness/second-tries.ts'],
    projects: [
      {
        plugins,
        test: {
          name: 'unit',
          include: ['**/*.test.{ts,tsx}'],
          exclude: ignored,
          env,
          // Some open a service or a compiler, and machines are busy.
          testTimeout: 30_000,
          expect: { poll: { timeout: 20_000 } },
        },
      },
      {
        plugins,
        test: {
          name: 'e2e',
          include: ['test/**/*.e2e.ts'],
          exclude: ignored,
          env: noon,
          testTimeout: 240_000,
          retry: 1,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 60_000, interval: 100 } },
          // A browser each: more of them only wait for each other.
          maxWorkers: '50%',
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
