import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import type { HtmlTagDescriptor, Plugin } from 'vite'
import { defineConfig } from 'vitest/config'

const SERVICE_WORKER = 'sw.js'

const inProject = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/**
 * Names every file of the build in the start page, where the service worker looks for what to keep:
 * a screen that nobody has opened yet must open without a network, too. The browser itself loads
 * nothing that stands in a template.
 */
const offlineFiles: Plugin = {
  name: 'offline-files',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {} }) {
      const files = Object.keys(bundle).filter(
        file => file !== SERVICE_WORKER && !file.endsWith('.html'),
      )
      const children = files.map(
        (file): HtmlTagDescriptor => ({
          tag: 'link',
          attrs: { rel: 'prefetch', href: `/${file}` },
        }),
      )
      return [{ tag: 'template', children, injectTo: 'body' }]
    },
  },
}

/**
 * The kit is one module, so all that any screen takes from it would be loaded at the start. Sheets,
 * which the home page can do without, take theirs from a second copy that is loaded with them.
 */
const sheetsOnDemand: Plugin = {
  name: 'sheets-on-demand',
  apply: 'build',
  enforce: 'pre',
  resolveId: {
    filter: { id: /^@ionic\/vue$/ },
    async handler(source, importer = '') {
      if (!/\/(BottomSheet\.vue|choiceSheet\.ts)/.test(importer)) return
      const kit = await this.resolve(source, importer)
      return kit && `${kit.id}?sheets`
    },
  },
}

export default defineConfig({
  // Kept in tests only, a comment at a template's root would make them differ from a build.
  plugins: [
    vue({ template: { compilerOptions: { comments: false } } }),
    offlineFiles,
    sheetsOnDemand,
  ],
  resolve: {
    alias: {
      '@': inProject('./src'),
      // The package does not export its WebAssembly file.
      'tesseract-wasm/dist': inProject('./node_modules/tesseract-wasm/dist'),
    },
  },
  // Found only when a worker first asks for them, they would make the development server reload.
  optimizeDeps: { include: ['fflate', 'scanic', 'tesseract-wasm', 'zxing-wasm/reader'] },
  worker: {
    format: 'es',
    rolldownOptions: {
      // The edge finder's neural detector, which it would load only if we asked for it.
      external: [/scanic-mlDetector/],
      output: {
        // Android's packager unpacks and renames a file that ends in .gz.
        assetFileNames: ({ names }) =>
          `assets/[name]-[hash]${names[0]?.endsWith('.gz') ? '.bin' : '[extname]'}`,
      },
    },
  },
  build: {
    target: 'es2022',
    sourcemap: false,
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      // The kit registers the components that a screen imports; the others only weigh.
      treeshake: { moduleSideEffects: id => !id.includes('/@ionic/core/components/') },
      // The PDF writer's renderers of HTML and SVG, which it would load only if a report used them.
      external: ['html2canvas', 'dompurify', 'canvg'],
      input: { index: 'index.html', sw: 'src/shell/pwa/serviceWorker.ts' },
      output: {
        entryFileNames: ({ name }) => (name === 'sw' ? SERVICE_WORKER : 'assets/[name]-[hash].js'),
      },
    },
  },
  test: {
    // What passing tests log says nothing; a failing one shows it.
    silent: 'passed-only',
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{src,app-server,tools}/**/*.test.ts'],
          environment: 'jsdom',
          setupFiles: ['./tools/testSetup.ts'],
          server: { deps: { inline: [/@ionic/] } },
          restoreMocks: true,
          testTimeout: 60_000,
          sequence: { groupOrder: 0 },
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['e2e/**/*.test.ts'],
          environment: 'node',
          globalSetup: ['./e2e/build.ts'],
          testTimeout: 120_000,
          hookTimeout: 60_000,
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
      {
        extends: true,
        test: {
          name: 'bench',
          include: ['bench/**/*.bench.ts'],
          environment: 'node',
          globalSetup: ['./e2e/build.ts'],
          testTimeout: 300_000,
          fileParallelism: false,
        },
      },
    ],
  },
})
