import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { deserialize, serialize } from 'node:v8'
import { createAppServer } from './appServer'
import { seedPractice } from './practice/world'
import { newServerState, type ServerState } from './state'
import { HOUR_MS } from './time'

/** A burst of writes, such as a phone's backlog, is saved in one go. */
const SAVE_DELAY_MS = 250

function readState(file: string): ServerState {
  try {
    return { ...newServerState(), ...deserialize(readFileSync(file)) }
  } catch (cause) {
    throw new Error(`${file} cannot be read. Start with --fresh to begin anew.`, { cause })
  }
}

function writeState(file: string, state: ServerState) {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(`${file}.new`, serialize(state), { mode: 0o600 })
  renameSync(`${file}.new`, file)
}

/** The practice server whose state outlives the process in a file. Call `save` before it ends. */
export function openKeptServer(file: string, { fresh = false } = {}) {
  const state = fresh || !existsSync(file) ? newServerState() : readState(file)
  const server = createAppServer({ practice: true, state })
  let seededAt = Date.now()
  let timer: ReturnType<typeof setTimeout> | undefined

  function save() {
    clearTimeout(timer)
    timer = undefined
    writeState(file, state)
  }

  async function fetch(request: Request) {
    if (Date.now() - seededAt >= HOUR_MS) {
      seededAt = Date.now()
      seedPractice(state)
    }
    const response = await server.fetch(request)
    // Only tests look at the requests that came.
    server.requests.length = 0
    if (request.method !== 'GET') timer ??= setTimeout(save, SAVE_DELAY_MS)
    return response
  }

  save()
  return { fetch, state, save }
}
