import { CAPABILITY_KEYS } from '@/shell/capabilities'
import { makePluginSandbox } from '@/shell/plugins/sandbox'
import { nativePlugin } from '../scanner/nativePlugin'
import type { Listenable } from '../scanner/scannerTypes'

export type BarcodeFormat = 'PDF_417' | 'AZTEC' | 'QR_CODE' | 'DATA_MATRIX' | 'CODE_128' | 'ITF'

export interface FoundBarcode {
  rawValue?: string
  displayValue?: string
  format?: string
  valueType?: string
}

export interface ScannerInstallProgress {
  /** By its number or its name, as the platform has it. */
  state: number | string
  progress?: number
}

/** The phone's own scanning screen. Some phones fetch its decoder at the first use. */
export interface BarcodeScannerPlugin
  extends Partial<Listenable<{ moduleInstallProgress: ScannerInstallProgress }>> {
  isSupported(): Promise<{ supported: boolean }>
  checkPermissions(): Promise<{ camera: string }>
  requestPermissions(): Promise<{ camera: string }>
  isModuleAvailable?(): Promise<{ available: boolean }>
  installModule(): Promise<void>
  scan(options: { formats?: BarcodeFormat[] }): Promise<{ barcodes?: FoundBarcode[] }>
  readBarcodesFromImage(options: {
    path: string
    formats?: BarcodeFormat[]
  }): Promise<{ barcodes?: FoundBarcode[] }>
}

export const barcodeSandbox = makePluginSandbox({
  name: 'barcode',
  settingsKey: CAPABILITY_KEYS.BARCODE,
  async importer() {
    const scanner = nativePlugin<BarcodeScannerPlugin>('BarcodeScanner')
    if (!scanner) throw new Error('this build has no BarcodeScanner')
    // Wrapped: a promise would take the plugin, which answers to every name, for another promise.
    return { scanner }
  },
})
