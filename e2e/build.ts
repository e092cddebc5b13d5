import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'
import { UPDATE_SERVICE_PATH } from '../tools/appServerPlugin.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    /** The folder of the built application. */
    builtApp: string
  }
}

/** Builds what people get; the test runner's own environment would give a development build. */
export async function buildInto(outDir: string) {
  const { NODE_ENV } = process.env
  process.env.NODE_ENV = 'production'
  process.env.VITE_UPDATE_SERVER = UPDATE_SERVICE_PATH
  try {
    await build({ logLevel: 'warn', build: { outDir, emptyOutDir: true } })
  } finally {
    process.env.NODE_ENV = NODE_ENV
    delete process.env.VITE_UPDATE_SERVER
  }
}

/** Builds the application once for all browser tests. */
export async function setup(project: TestProject) {
  const outDir = await mkdtemp(join(tmpdir(), 'border-health-'))
  await buildInto(outDir)
  project.provide('builtApp', outDir)
  return () => rm(outDir, { recursive: true, force: true })
}
