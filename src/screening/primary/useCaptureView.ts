import type { Router } from 'vue-router'
import type { Capture } from './captureState'

/** The capture without a page: for tests of the components that draw it. */
export declare function createCapture(router: Router): Capture

/**
 * For the page itself: makes the capture, provides it to the components below and follows the
 * page's life, the network and the session.
 */
export declare function useCaptureView(): Capture
