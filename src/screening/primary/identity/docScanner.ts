/**
 * Declares an asynchronous yes-or-no check: an unawaited promise would always count as true.
 */
export declare function isDocScannerAvailable(): Promise<boolean>
