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

/** One JPEG, which the user takes or picks from the library. */
export function takePhoto({ quality }: { quality: number }): Promise<PhotoResult> {
  return camera.run(
    ({ Camera, CameraResultType, CameraSource }) =>
      Camera.getPhoto({
        quality,
        allowEditing: false,
        resultType: CameraResultType.Uri,
        source: CameraSource.Prompt,
        // The plugin's own prompt needs elements that a browser lacks, and would never answer.
        webUseInput: true,
      }).then(
        photo => ({ address: photo.webPath || photo.path || '' }),
        // Caught here, where the sandbox would swallow the words.
        error => ({ problem: errorText(error) }),
      ),
    { fallback: { problem: t('No camera could be started.') } },
  )
}
