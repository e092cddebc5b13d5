import { callListeners } from '@/records/logger/callListeners'
import { errorText } from '@/records/logger/errorText'
import { quietly } from '../engine/quietly'
import {
  type BarcodeFormat,
  type BarcodeScannerPlugin,
  barcodeSandbox,
  type FoundBarcode,
  type ScannerInstallProgress,
} from './barcodePlugin'

export interface BarcodeScan {
  value: string
  format: string
  valueType: string
}

export interface ScanOptions {
  /** All, when none are named. */
  formats?: BarcodeFormat[]
  onInstallProgress?: InstallOptions['onProgress']
}

interface InstallOptions {
  onProgress?: (progress: ScannerInstallProgress) => void
  timeoutMs?: number
}

const INSTALL_TIMEOUT_MS = 90_000

/** The states that end an install, and whether it has succeeded. */
const INSTALL_ENDS = new Map<ScannerInstallProgress['state'], boolean>([
  [4, true],
  ['COMPLETED', true],
  [5, false],
  ['FAILED', false],
  [3, false],
  ['CANCELED', false],
])

export const isAvailable = () => barcodeSandbox.isAvailable()

export function isSupported(): Promise<boolean> {
  return barcodeSandbox.run(
    async ({ scanner }) => Boolean((await scanner.isSupported()).supported),
    { fallback: false },
  )
}

const mayUseCamera = ({ camera }: { camera: string }) => ['granted', 'limited'].includes(camera)

/** Asks the user only when the camera is not allowed yet. */
export function requestPermissions(): Promise<boolean> {
  return barcodeSandbox.run(
    async ({ scanner }) =>
      mayUseCamera(await scanner.checkPermissions()) ||
      mayUseCamera(await scanner.requestPermissions()),
    { fallback: false },
  )
}

/** Fetches the decoder where it is missing. A phone that cannot tell is taken to have it. */
export function ensureModuleInstalled(options: InstallOptions = {}): Promise<boolean> {
  return barcodeSandbox.run(
    async ({ scanner }) =>
      (await hasModule(scanner)) || ((await installModule(scanner, options)) && hasModule(scanner)),
    { fallback: true },
  )
}

async function hasModule(scanner: BarcodeScannerPlugin) {
  return !scanner.isModuleAvailable || Boolean((await scanner.isModuleAvailable()).available)
}

async function installModule(
  scanner: BarcodeScannerPlugin,
  { onProgress, timeoutMs }: InstallOptions,
) {
  if (!scanner.addListener) {
    await quietly(scanner.installModule())
    return false // Nobody will tell when it is done; a later scan finds it there.
  }
  let end: (installed: boolean) => void
  const ended = new Promise<boolean>(resolve => (end = resolve))
  const listener = await scanner.addListener('moduleInstallProgress', ({ state, progress }) => {
    if (onProgress) callListeners([onProgress], { state, progress }, 'barcode')
    const installed = INSTALL_ENDS.get(state)
    if (installed !== undefined) end(installed)
  })
  const timer = setTimeout(() => end(false), timeoutMs || INSTALL_TIMEOUT_MS)
  try {
    scanner.installModule().catch(() => end(false))
    return await ended
  } finally {
    clearTimeout(timer)
    await quietly(listener.remove())
  }
}

/** The first code before the camera; null when the officer gives up or the phone cannot scan. */
export async function scanOnce({ formats, onInstallProgress }: ScanOptions = {}) {
  if (!(await requestPermissions())) return null
  if (!(await ensureModuleInstalled({ onProgress: onInstallProgress }))) return null
  return barcodeSandbox.run(
    async ({ scanner }) => (await scanner.scan({ formats })).barcodes?.map(toScan)[0] ?? null,
    { fallback: null },
  )
}

/** The longest code in a picture: the small ones beside it are labels and links. */
export async function scanFromImage(path: unknown, { formats }: Pick<ScanOptions, 'formats'> = {}) {
  if (typeof path !== 'string' || !path) return null
  return barcodeSandbox.run(
    async ({ scanner }) => {
      try {
        const { barcodes = [] } = await scanner.readBarcodesFromImage({ path, formats })
        return barcodes.map(toScan).sort((a, b) => b.value.length - a.value.length)[0] ?? null
      } catch (error) {
        // A bad picture is no failure of the plugin, and must not count against it.
        console.debug('[barcode] readBarcodesFromImage threw:', errorText(error))
        return null
      }
    },
    { fallback: null },
  )
}

function toScan({ rawValue, displayValue, format, valueType }: FoundBarcode): BarcodeScan {
  return {
    value: rawValue || displayValue || '',
    format: format || 'UNKNOWN',
    valueType: valueType || 'UNKNOWN',
  }
}
