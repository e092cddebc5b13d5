import { errorText } from '@/records/logger/errorText'
import { t } from '@/shell/language/translate'
import { CAPABILITY_KEYS } from '../capabilities'
import { makePluginSandbox } from './sandbox'

export type ShareResult =
  | { shared: true; target: 'native' | 'native-file-only'; uri: string }
  | { shared: true; target: 'web-share' | 'download' }
  | { shared: false; reason: 'no-channel' }

interface ShareOptions {
  filename?: string
  title?: string
  text?: string
  dialogTitle?: string
}

const MAX_FILENAME = 80

// On phones only: in a browser the second plugin would write the file where nobody finds it.
const shareSheet = makePluginSandbox({
  name: 'share',
  importer: () => import('@capacitor/share'),
  settingsKey: CAPABILITY_KEYS.PDF_SHARE,
})

const files = makePluginSandbox({
  name: 'filesystem',
  importer: () => import('@capacitor/filesystem'),
  settingsKey: CAPABILITY_KEYS.PDF_SHARE,
})

/** Where nothing else works, there is still the download. */
export const isAvailable = async () => true

/** Hands a file to the share sheet, else to the browser's own, else offers it as a download. */
export async function sharePdf(
  blob: Blob,
  {
    filename = 'report.pdf',
    title = 'ZUR Eveduzode Report',
    text = '',
    dialogTitle = t('Share report'),
  }: ShareOptions = {},
): Promise<ShareResult> {
  const name = filename.replace(/[^A-Za-z0-9._-]+/g, '_').slice(0, MAX_FILENAME)
  const uri = await writeFile(blob, name)
  if (uri) {
    const opened = await openShareSheet({ title, text, dialogTitle, files: [uri] })
    return { shared: true, target: opened ? 'native' : 'native-file-only', uri }
  }
  if (await shareInBrowser(blob, name, { title, text })) {
    return { shared: true, target: 'web-share' }
  }
  try {
    offerDownload(blob, name)
    return { shared: true, target: 'download' }
  } catch (error) {
    console.debug('[share] download fallback failed:', errorText(error))
    return { shared: false, reason: 'no-channel' }
  }
}

/** The address of the file in the phone's Documents; nothing where it could not be shared on. */
async function writeFile(blob: Blob, path: string) {
  if (!(await files.isAvailable()) || !(await shareSheet.isAvailable())) return undefined
  const written = await files.run(async ({ Filesystem, Directory }) =>
    Filesystem.writeFile({ path, data: await toBase64(blob), directory: Directory.Documents }),
  )
  return written?.uri
}

function toBase64(blob: Blob) {
  return new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

function openShareSheet(options: {
  files: string[]
  title: string
  text: string
  dialogTitle: string
}) {
  return shareSheet.run(
    // Whoever closes the sheet without sharing is no failure of the plugin.
    ({ Share }) =>
      Share.share(options).then(
        () => true,
        () => false,
      ),
    { fallback: false },
  )
}

async function shareInBrowser(blob: Blob, name: string, texts: { title: string; text: string }) {
  if (!navigator.share || !globalThis.File) return false
  try {
    const file = new File([blob], name, { type: blob.type || 'application/pdf' })
    const data = { ...texts, files: [file] }
    if (navigator.canShare && !navigator.canShare(data)) return false
    await navigator.share(data)
    return true
  } catch (error) {
    console.debug('[share] web-share failed:', errorText(error))
    return false
  }
}

export function offerDownload(blob: Blob, filename: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = filename
  document.body.append(link)
  link.click()
  setTimeout(() => {
    link.remove()
    URL.revokeObjectURL(link.href)
  }, 1000)
}
