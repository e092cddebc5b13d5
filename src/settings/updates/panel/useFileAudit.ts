// The audit's rows go into the exported diagnostics. @englishFile
import type { FileInfo } from '@capacitor/filesystem'
import { ref, shallowRef } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { OTA_STATE_KEY } from '@/shell/updates/otaState'
import { settleWithin } from '../../settleWithin'
import { updater } from '../updater'
import type { LogEvent } from './eventLog'
import { readStoredState } from './storedState'

/**
 * Only the type comes from here; auditRows loads the plugin itself, so a load that fails becomes a
 * row in the table.
 */
type Files = typeof import('@capacitor/filesystem')

export interface OtaFsAuditRow {
  label: string
  value: string
  /**
   * True and false are verdicts. Null marks a row that only informs: a listed entry, the line for
   * the remaining ones, or a state not stored yet.
   */
  ok: boolean | null
  /** Shown in the code font. */
  mono?: boolean
}

interface Place {
  label: string
  directory: keyof Files['Directory']
  path: string
}

const STAT_LIMIT_MS = 3000
const LIST_LIMIT_MS = 5000
const MOST_ENTRIES = 10
const NOT_FOUND = /does not exist|No such/

const folder = (directory: Place['directory'], path: string): Place => ({
  label: `${directory}/${path}`,
  directory,
  path,
})

/** Where the updater keeps what it downloads, and the bundles that it has unpacked. */
const PLACES: Place[] = [
  folder('Data', 'capgo_downloads'),
  folder('Cache', 'capgo_downloads'),
  folder('Data', 'versions'),
  { label: 'Documents root (read test)', directory: 'Documents', path: '' },
]

/**
 * A missing place, a refusal and an overdue call each become a row with ok false instead of a
 * rejection, so one bad place does not end the audit.
 */
async function statRow(
  { Filesystem, Directory }: Files,
  { label, directory, path }: Place,
): Promise<OtaFsAuditRow> {
  try {
    const stat = Filesystem.stat({ path, directory: Directory[directory] })
    const { type, size } = await settleWithin(stat, STAT_LIMIT_MS, 'fs.stat')
    if (type === 'directory') return { label, value: '✓ exists (directory)', ok: true }
    // Something is there, but it is no directory to list, so auditRows has to pass over it.
    return { label, value: `✓ exists (${type}, ${size} B)`, ok: false }
  } catch (error) {
    const message = errorText(error)
    return {
      label,
      value: NOT_FOUND.test(message) ? '— not found' : `error: ${message}`,
      ok: false,
    }
  }
}

function entryRow({ name, size }: FileInfo): OtaFsAuditRow {
  // 1536 bytes are written as (1.5 KB); a size that is no finite number, such as undefined, gives
  // the dash.
  const value = Number.isFinite(size) ? ` (${(size / 1024).toFixed(1)} KB)` : '—'
  return { label: `  ${name}`, value, ok: null, mono: true }
}

async function listingRows(
  { Filesystem, Directory }: Files,
  { label, directory, path }: Place,
  logEvent: LogEvent,
): Promise<OtaFsAuditRow[]> {
  try {
    const listing = Filesystem.readdir({ path, directory: Directory[directory] })
    const { files } = await settleWithin(listing, LIST_LIMIT_MS, 'fs.readdir')
    // With 12 files this is 2: ten entries are shown and a last row tells of 2 more. With ten or
    // fewer it is zero or negative, and that row is left out.
    const more = files.length - MOST_ENTRIES
    logEvent('ok', 'fs', `Found ${files.length} entries in ${label}`)
    return [
      {
        label: `${label} — entry count`,
        value: String(files.length),
        ok: files.length > 0,
        mono: true,
      },
      ...files.slice(0, MOST_ENTRIES).map(entryRow),
      ...(more > 0 ? [{ label: `  …and ${more} more`, value: '', ok: null }] : []),
    ]
  } catch (error) {
    logEvent('error', 'fs', `readdir failed: ${errorText(error)}`)
    return [{ label: `${label} — readdir`, value: `error: ${errorText(error)}`, ok: false }]
  }
}

function storedStateRow(): OtaFsAuditRow {
  const label = `localStorage ${OTA_STATE_KEY}`
  try {
    const state = readStoredState()
    // Nothing stored yet is no fault, hence null; an error thrown while reading gives false below.
    if (!state) return { label, value: '— empty (OTA state not yet persisted)', ok: null }
    return { label, value: `✓ ${state.length} chars — currentBundle=${state.version}`, ok: true }
  } catch (error) {
    return { label, value: `parse error: ${errorText(error)}`, ok: false }
  }
}

async function auditRows(logEvent: LogEvent): Promise<OtaFsAuditRow[]> {
  if (!updater.isNative) {
    logEvent('warn', 'fs', 'File system audit skipped — not native')
    return [
      {
        label: 'Platform',
        value: 'Not native — file system audit requires Android APK',
        ok: false,
      },
    ]
  }
  try {
    const files = await import('@capacitor/filesystem')
    const rows: OtaFsAuditRow[] = []
    // Each place adds exactly one row, in order, so the lookup by index below pairs a place with
    // its own row.
    for (const place of PLACES) rows.push(await statRow(files, place))
    // Only the first directory found is listed. If both download folders are missing and versions
    // exists, rows 0 and 1 are false, row 2 is true, and versions is listed.
    const found = PLACES.find((_, index) => rows[index]?.ok)
    if (found) rows.push(...(await listingRows(files, found, logEvent)))
    rows.push(storedStateRow())
    logEvent('ok', 'fs', `Audit complete — ${rows.length} rows`)
    return rows
  } catch (error) {
    logEvent('error', 'fs', `Audit threw: ${errorText(error)}`)
    return [{ label: 'Audit error', value: errorText(error), ok: false }]
  }
}

export function useFileAudit(logEvent: LogEvent) {
  // Null until the first audit ends. A shallow ref reacts to a new array only, so rows pushed into
  // the old one would not show.
  const rows = shallowRef<OtaFsAuditRow[] | null>(null)
  const isAuditing = ref(false)

  async function auditFileSystem() {
    if (isAuditing.value) return
    isAuditing.value = true
    logEvent('info', 'fs', 'File system audit started')
    // auditRows turns its failures into rows, so the flag below is cleared after a failed audit
    // too.
    rows.value = await auditRows(logEvent)
    isAuditing.value = false
  }

  return { rows, isAuditing, auditFileSystem }
}
