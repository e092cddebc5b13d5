/*
 * Checks the share wrapper and the two browser features that handing over a file relies on:
 * reading a Blob's bytes and making an object URL. Nothing is shared or downloaded.
 */
import { availabilityProbe, wrapperSuite } from './wrapperSuite'

export const probeShare = wrapperSuite(
  {
    load: () => import('@/shell/plugins/share'),
    needs: ['sharePdf'],
    found: 'sharePdf / isAvailable exported.',
  },
  () => [
    availabilityProbe('isAvailable() resolves'),
    {
      id: 'file-bytes',
      name: 'The bytes of a file can be read',
      threw: 'Reading a Blob threw.',
      async check({ pass, fail }) {
        const file = new Blob([new Uint8Array([1, 2, 3])], { type: 'application/pdf' })
        // Tested before the call, so an old web view gets the hint on its age and not the general
        // `threw` text.
        if (typeof file.arrayBuffer !== 'function') {
          return fail(
            'Blob.arrayBuffer is missing.',
            'WebView is too old; the share path will degrade to download/no-op.',
          )
        }
        const { byteLength } = await file.arrayBuffer()
        return byteLength === 3
          ? pass('Blob.arrayBuffer() produced 3 bytes.')
          : fail(`Unexpected byteLength=${byteLength}`)
      },
    },
    {
      id: 'download-link',
      name: 'A file can be offered as a download',
      threw: 'Probe threw.',
      // Only looks for the function and creates no URL, so there is none to revoke. A lack of it
      // merely warns, since it concerns the fallback.
      check: ({ pass, warn }) =>
        typeof URL.createObjectURL === 'function'
          ? pass('URL.createObjectURL can be called.')
          : warn(
              'URL.createObjectURL is missing: the download fallback would fail.',
              'On Android WebView this is normally present; check WebView version.',
            ),
    },
  ],
)
