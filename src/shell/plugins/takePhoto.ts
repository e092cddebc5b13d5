import { errorText } from '@/records/logger/errorText'
import { t } from '@/shell/language/translate'
import { makePluginSandbox } from './sandbox'

/** `address` is where the web view finds the file; `problem` also tells of a cancelled photo. */
export type PhotoResult = { address: string } | { problem: string }

const camera = makePluginSandbox({
  name: 'camera',
  importer: () => import('@capacitor/camera'),
  requiresNative: false,
})

function getPhoto(quality: number, source: 'Prompt' | 'Photos', requireNative: boolean) {
  return camera.run<PhotoResult, PhotoResult>(
    ({ Camera, CameraResultType, CameraSource }) =>
      Camera.getPhoto({
        quality,
        allowEditing: false,
        resultType: CameraResultType.Uri,
        source: CameraSource[source],
        // The plugin's own prompt needs elements that a browser lacks, and would never answer.
        webUseInput: true,
      }).then(
        photo => ({ address: photo.webPath || photo.path || '' }),
        // Caught here, where the sandbox would swallow the words.
        error => ({ problem: errorText(error) }),
      ),
    { requireNative, fallback: { problem: t('No camera could be started.') } },
  )
}

/** One JPEG, which the user takes or picks from the library. */
export const takePhoto = ({ quality }: { quality: number }) => getPhoto(quality, 'Prompt', false)

/** One photo from a phone's gallery; in a browser there is none. */
export const pickPhoto = () => getPhoto(90, 'Photos', true)
