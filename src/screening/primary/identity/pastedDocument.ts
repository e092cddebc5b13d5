import type { ScannedDocument } from './scannedDocument'

export declare function parsePastedDocument(text: string): ScannedDocument | null
