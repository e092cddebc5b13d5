import type { Directory } from '@capacitor/filesystem'
import { errorText } from '@/records/logger/errorText'
import { t } from '@/shell/language/translate'
import { CAPABILITY_KEYS } from '../capabilities'
import { makePluginSandbox, type PluginSandbox } from './sandbox'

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
const NOT_SHARED = { shared: false, reason: 'no-channel' } as const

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
  const written = await writeFile(blob, name)
  if (written) {
    const { uri, isKept } = written
    const opened = await openShareSheet({ title, text, dialogTitle, files: [uri] })
    if (opened) return { shared: true, target: 'native', uri }
    return isKept ? { shared: true, target: 'native-file-only', uri } : NOT_SHARED
  }
  if (await shareInBrowser(blob, name, { title, text })) {
    return { shared: true, target: 'web-share' }
  }
  // A phone's web view downloads nothing.
  if (files.isNativeSupported()) return NOT_SHARED
  try {
    offerDownload(blob, name)
    return { shared: true, target: 'download' }
  } catch (error) {
    console.debug('[share] download fallback failed:', errorText(error))
    return NOT_SHARED
  }
}

/**
 * Hands over a report that the phone need not keep: from its cache to the share sheet, and in a
 * browser as a download. Unlike `sharePdf`, it fails with whatever the platform fails with.
 */
export async function handOverPdf(blob: Blob, filename: string) {
  if (!files.isNativeSupported()) return offerDownload(blob, filename, 5000)
  if (!(await canShareFiles())) {
    if ((await sharePdf(blob, { filename })).shared) return
    throw refusedFile()
  }
  const { uri } = await orFail(files, async ({ Filesystem, Directory }) =>
    Filesystem.writeFile({
      path: filename,
      data: await toBase64(blob),
      directory: Directory.Cache,
    }),
  )
  await orFail(shareSheet, ({ Share }) =>
    Share.share({ title: filename, files: [uri], dialogTitle: t('Save or Share Report') }),
  )
}

export const refusedFile = () =>
  new Error(t('This device would not accept the file for saving or sharing.'))

/** Brings a plugin's failure out of its sandbox. */
async function orFail<Plugin, Result>(
  sandbox: PluginSandbox<Plugin>,
  call: (plugin: Plugin) => Promise<Result>,
) {
  const [outcome] = (await sandbox.run(plugin => Promise.allSettled([call(plugin)]))) ?? []
  if (outcome?.status === 'fulfilled') return outcome.value
  throw outcome?.reason ?? refusedFile()
}

const canShareFiles = async () => (await files.isAvailable()) && shareSheet.isAvailable()

/**
 * Writes a file to the phone's Documents, where it is kept, or to the cache where an older Android
 * refuses that. Nothing where the file could not be shared on.
 */
async function writeFile(blob: Blob, path: string) {
  if (!(await canShareFiles())) return undefined
  return files.run(async ({ Filesystem, Directory }) => {
    const data = await toBase64(blob)
    const writeTo = (directory: Directory) => Filesystem.writeFile({ path, data, directory })
    try {
      return { ...(await writeTo(Directory.Documents)), isKept: true }
    } catch (error) {
      console.debug('[share] Documents refused the file:', errorText(error))
      return { ...(await writeTo(Directory.Cache)), isKept: false }
    }
  })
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

export function offerDownload(blob: Blob, filename: string, keepMs = 1000) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = filename
  document.body.append(link)
  link.click()
  setTimeout(() => {
    link.remove()
    URL.revokeObjectURL(link.href)
  }, keepMs)
}
