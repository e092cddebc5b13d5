/*
 * Drives the settings page as a user would, on a phone that is set up anew before each test. The
 * tests press what is visible, then compare the page's text with what lies in storage, so that a
 * switch that only looks changed is noticed. They also cover what depends on the role, the network
 * and the language of the page around the app.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'
import { keepRecord, startPhone, storedRecord } from '@/records/sync/testing'
import { CAPABILITY_KEYS, isEnabled } from '@/shell/capabilities'
import { currentLang, setLang } from '@/shell/language/translate'
import { enrollPin } from '@/shell/plugins/biometric'
import { appears, find, goTo, openScreen, press, setOnline, textOf, told } from '@/shell/testing'

beforeEach(() => void startPhone())

test.each([
  ['screener', ['Welcome briefing']],
  ['post', ['OTA Enterprise Test Panel', 'Manage offline models', 'Plugin diagnostics']],
  ['national', ['OTA Enterprise Test Panel', 'Manage offline models', 'Plugin diagnostics']],
  ['district', []],
])('shows the tools of the role: %s', async (who, tools) => {
  await openScreen('/settings', who)
  for (const tool of tools) await appears(tool)
  // Tools may load late. Only after the pending imports can the text below prove that a role is
  // offered no more than its list, as with the empty list of "district".
  await vi.dynamicImportSettled()
  const offered = textOf().match(
    /Welcome briefing|OTA Enterprise Test Panel|Manage offline models|Plugin diagnostics/g,
  )
  expect(offered ?? []).toEqual(tools)
})

test('tells what waits on the phone, with and without a network', async () => {
  await keepRecord('primary_screenings', 'a')
  await keepRecord('alerts', 'b', { sync_status: 'SYNCED', id: 3 })
  const router = await openScreen('/settings', { poe_code: null })
  await appears('POE · System')
  // Only "a" is still to be sent, as "b" is SYNCED; the count of local records takes both, hence
  // 2.
  await appears('Sending records 1 record pending sync 1')
  await appears('Local Records 2 cached')
  setOnline(false)
  await appears('Offline · 1 record waiting')
  await press(/^Sending records/)
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/sync'))
})

test('switches are stored, and show what another screen has made of them', async () => {
  await openScreen('/settings')
  await press(/^Kiosk mode/, /^Haptic Feedback/)
  expect(localStorage.getItem('home.kiosk.v1')).toBe('1')
  expect(localStorage.getItem('haptics.enabled')).toBe('0')
  await appears('6 of 7 on')

  await goTo('/capabilities-help')
  // Written past the settings page, while another screen is open: "7 of 7 on" then shows that the
  // page reads its switches again on return.
  localStorage.setItem(CAPABILITY_KEYS.APP_LOCK, '1')
  await enrollPin('123456')
  await goTo('/settings')
  await appears('7 of 7 on')
  await appears('Change PIN')

  await press(/^PDF share/)
  await told('Disabled: PDF share')
  await press('Disable all accelerators', 'Disable')
  await told('All accelerators disabled.')
  expect(
    [CAPABILITY_KEYS.PDF_SHARE, CAPABILITY_KEYS.CASTREL_MASTER].map(key => isEnabled(key)),
  ).toEqual([false, false])
  expect(find(/^Master switch/)?.querySelector('input')?.checked).toBe(false)
})

test('a lock that is switched on without a PIN asks for one', async () => {
  const asked = vi.fn()
  onTestFinished(onAppEvent('app-lock-request-setup', asked))
  await openScreen('/settings')
  expect(textOf()).not.toContain('Set a PIN')
  await press(/^App lock/)
  await appears('Set a PIN Required before the lock can activate')
  await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce())
})

test.each([
  ['fr', ['en']],
  ['en', []],
])('choosing English on a page that its host shows in "%s"', async (pageLang, handedOn) => {
  const translatedTo: string[] = []
  // These two globals stand for the host page: one tells its language, the other collects the
  // requests to translate it.
  vi.stubGlobal('__POE_GET_CURRENT_LANG__', () => pageLang)
  vi.stubGlobal('__POE_TRANSLATE_TO__', (lang: string) => translatedTo.push(lang))
  onTestFinished(() => void vi.unstubAllGlobals())
  // Choosing the current language returns at once, so the test has to start from another one than
  // English.
  setLang('fr')
  await openScreen('/settings')
  await press('English')
  await told('Language: English')
  expect(currentLang.value).toBe('en')
  await vi.waitFor(() => expect(translatedTo).toEqual(handedOn))
})

test("clearing the cache takes the figures and this user's marks, and nothing else", async () => {
  const keys = [
    'cmd_summary_v3',
    'nq_last_sync',
    'qw_pr_last_server_sync:1',
    'qw_pr_last_server_sync:2',
  ]
  for (const key of keys) localStorage.setItem(key, 'x')
  const record = await keepRecord('primary_screenings', 'a')
  await openScreen('/settings')
  await press(/^Clear Local Cache/, 'Clear cache')
  await told('Cache cleared')
  // The key that ends in the signed-in user's id is removed; the one for user 2 stays.
  expect(keys.filter(key => localStorage.getItem(key))).toEqual(['qw_pr_last_server_sync:2'])
  expect(await storedRecord('primary_screenings', 'a')).toEqual(record)
})
