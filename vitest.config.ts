import react from '@vitejs/plugin-react'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

const plugins = [vue(), react()]
const ignored = ['node_modules/**', 'dist/**']

export default defineConfig({
  plugins,
  test: {
    env: { TZ: 'Asia/Shanghai' },
    projects: [
      {
        plugins,
        test: {
          name: 'unit',
          include: ['**/*.test.{ts,tsx}'],
          exclude: ignored,
          env: { TZ: 'Asia/Shanghai' },
        },
      },
      {
        plugins,
        test: {
          name: 'e2e',
          include: ['test/**/*.e2e.ts'],
          exclude: ignored,
          env: { TZ: 'Asia/Shanghai' },
          testTimeout: 240_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
          // A browser each: more of them only wait for each other.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
