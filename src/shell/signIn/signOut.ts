/*
 * Asks first, then takes the session apart in order: the stored session, the drafts,
 * `currentUser`, and after these the move to `/`. A refused question returns with the session
 * untouched. The two ways out differ in the rest: one also clears the PIN, closes the lock and
 * shows a toast, the other reloads the page.
 */
import type { Router } from 'vue-router'
import { AUTH_KEY } from '@/records/access/session'
import { sessionStore } from '@/records/keyValueStorage'
import { t, tf } from '@/shell/language/translate'
import { closeLock } from '@/shell/lock/appLock'
import { clearPin } from '@/shell/plugins/biometric'
import { closeAppMenu } from '@/shell/root/appMenu'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { castrelToast } from '@/shell/widgets/toasts'
import { currentUser } from './currentUser'
import { clearSessionDrafts } from './sessionDrafts'

const RELOAD_DELAY_MS = 100

/**
 * Ends the session after a question. Records, settings and the credentials for signing in without
 * network stay on the device.
 */
export async function signOut(router: Router, unsentRecords: number) {
  await closeAppMenu()
  // A count of 0 gets the plain question; 3 puts 3 in place of `{n}`.
  const sure = await confirmSheet({
    title: t('Sign Out'),
    message: unsentRecords
      ? tf('{n} unsynced record(s) will remain safely on this device. Sign out anyway?', {
          n: unsentRecords,
        })
      : t('Are you sure you want to sign out?'),
    confirmText: t('Sign Out'),
    cancelText: t('Cancel'),
    destructive: true,
  })
  if (!sure) return

  sessionStore.remove(AUTH_KEY)
  console.info('[POE AUTH] User signed out — AUTH_DATA cleared')
  clearSessionDrafts()
  clearPin()
  closeLock()
  currentUser.value = null
  // Replaces the history entry, so that going back does not return to the screen just left.
  await router.replace('/')
  await castrelToast(t('You have been signed out.'), 'primary', {
    duration: 2000,
    position: 'bottom',
  })
}

/** The sign-out of the profile and the settings: the PIN stays, and the application starts anew. */
export async function signOutKeepingPin(router: Router) {
  const sure = await confirmSheet({
    title: t('Sign out?'),
    message: t('Unsynced records stay on this device and sync when you sign in again.'),
    confirmText: t('Sign out'),
    destructive: true,
  })
  if (!sure) return

  sessionStore.remove(AUTH_KEY)
  clearSessionDrafts()
  currentUser.value = null
  await router.replace('/')
  // Set after the move has ended, so the reload starts at `/` and drops what modules hold in
  // memory.
  setTimeout(() => location.reload(), RELOAD_DELAY_MS)
}
