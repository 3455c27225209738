import { existsSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import react from '@vitejs/plugin-react'
import vue from '@vitejs/plugin-vue'
import { build } from 'vite'
import { packagesOf, parts } from './build.js'
import { hoverStyles } from './hover-styles.js'
import { root } from './setup.js'

const part = parts[process.argv[2]]
const common = { configFile: false, logLevel: 'warn', publicDir: false }

/** The folders of the packages that are built in: their licences go along. */
const builtIn = new Set()
const notesPackages = {
  name: 'notes-packages',
  buildEnd() {
    for (const id of this.getModuleIds()) {
      const [folder] = /node_modules\/(.*node_modules\/)?(@[^/]+\/)?[^/?]+/.exec(id) ?? []
      if (folder) builtIn.add(folder)
    }
  },
}

/** Our pages are Chinese on purpose: no browser need offer to translate them. */
const untranslated = {
  name: 'untranslated',
  transformIndexHtml: () => [
    { tag: 'meta', attrs: { name: 'google', content: 'notranslate' }, injectTo: 'head' },
  ],
}

/** Scripts come from files: what stands in the markup, or in the address of a link, never runs. Test pages are small. */
const scriptsFromFiles = {
  name: 'scripts-from-files',
  transformIndexHtml: () => [
    {
      tag: 'meta',
      attrs: {
        'http-equiv': 'Content-Security-Policy',
        // Libraries of map and analytics may make scripts of texts.
        content: "script-src http: https: blob: 'unsafe-eval'",
      },
      injectTo: 'head',
    },
  ],
}

/** In the head they would keep the page white until they are there, although its markup shows something already. */
const stylesLast = {
  name: 'styles-last',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const styles = html.match(/<link rel="stylesheet"[^>]*>/g)?.join('') ?? ''
      return html.replace(/\s*<link rel="stylesheet"[^>]*>/g, '').replace('</body>', `${styles}</body>`)
    },
  },
}

/** Another page start makes another product of the same pages. */
const start = {
  name: 'start',
  transformIndexHtml: {
    order: 'pre',
    handler: html => (part.start ? html.replace('./start.ts', `./${part.start}`) : html),
  },
}

/** Before the first script of each page, since packages need it as well. */
const olderBrowsers = {
  name: 'older-browsers',
  transformIndexHtml: {
    order: 'pre',
    handler(html) {
      const path = relative(join(root, part.pages), join(root, 'common/older-browsers.ts'))
      const script = `<script type="module" src="${path.replaceAll('\\', '/')}"></script>`
      return html.replace('<script type="module"', `${script}$&`)
    },
  },
}

if (part.pages) {
  const folder = join(root, part.pages)
  const output = join(root, 'dist', part.output ?? part.pages)
  for (const name of existsSync(output) ? readdirSync(output) : [])
    if (!part.keeps?.includes(name)) rmSync(join(output, name), { recursive: true })
  const entries = readdirSync(folder).filter(name => name.endsWith('.html'))
  await build({
    ...common,
    root: folder,
    base: './',
    publicDir: join(root, part.public ?? `${part.pages}/public`),
    plugins: [
      vue(),
      react(),
      untranslated,
      process.argv[2] !== 'test' && scriptsFromFiles,
      stylesLast,
      start,
      olderBrowsers,
      notesPackages,
    ],
    css: { postcss: { plugins: [hoverStyles] } },
    define: { __VUE_PROD_HYDRATION_MISMATCH_DETAILS__: 'false' },
    worker: { format: 'es', plugins: () => [notesPackages] },
    build: {
      outDir: output,
      emptyOutDir: false,
      assetsDir: 'scripts',
      chunkSizeWarningLimit: 8000,
      rollupOptions: {
        input: entries.map(name => join(folder, name)),
        ...(part.startsWhole && {
          output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } },
        }),
      },
    },
  })
} else {
  const [folder, file] = part.module.split('/')
  await build({
    ...common,
    root,
    plugins: [notesPackages],
    // Only what has native parts stays a package of its own: an installation then needs few of them.
    ssr: { noExternal: true, external: ['node-pty', 'serialport', 'bufferutil', 'utf-8-validate'] },
    build: {
      ssr: join(root, part.module),
      target: 'node20',
      outDir: join(root, 'dist', folder),
      emptyOutDir: true,
      rollupOptions: {
        // Beside the entry, since the code finds the built folders from where it lies.
        output: { entryFileNames: file.replace(/\.ts$/, '.js'), chunkFileNames: '[name]-[hash].js' },
      },
    },
  })
}
writeFileSync(packagesOf(process.argv[2]), JSON.stringify([...builtIn].sort()))
