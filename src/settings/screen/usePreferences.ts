/*
 * Holds the preferences of this phone for a screen: haptics and kiosk mode as refs, the language
 * through shared state. A toggle changes its ref first, stores the new value, then confirms it
 * with a toast.
 */
import { ref } from 'vue'
import { isKioskOn, setKiosk } from '@/shell/home/kiosk'
import { loadDictionary } from '@/shell/language/dictionaries'
import { LANG_NAMES, type Lang } from '@/shell/language/languages'
import { isPageTranslatedOtherwise, translatePageTo } from '@/shell/language/pageLanguage'
import { currentLang, setLang, t, tf } from '@/shell/language/translate'
import { hapticLight, hapticsEnabled, setHapticsEnabled } from '@/shell/plugins/haptics'
import { useView } from '@/shell/screen/useView'
import { toast } from './toast'

async function chooseLanguage(lang: Lang) {
  if (lang === currentLang.value) return
  setLang(lang)
  // The host page is asked only when it shows another language than the chosen one.
  if (isPageTranslatedOtherwise(lang)) translatePageTo(lang)
  // The message speaks the new language already.
  if (lang !== 'en') await loadDictionary(lang)
  toast(tf('Language: {name}', { name: LANG_NAMES[lang] }))
}

/** How this phone feels, opens and speaks. */
export function usePreferences() {
  const haptics = ref(hapticsEnabled())
  const kiosk = ref(isKioskOn())
  useView({
    // Another screen may have changed the stored values while this one was left.
    enter() {
      haptics.value = hapticsEnabled()
      kiosk.value = isKioskOn()
    },
  })

  function toggleHaptics() {
    haptics.value = !haptics.value
    setHapticsEnabled(haptics.value)
    // The phone answers with a light tap only when haptics have just been switched on.
    if (haptics.value) void hapticLight()
    toast(haptics.value ? t('Haptic feedback enabled') : t('Haptic feedback disabled'))
  }

  function toggleKiosk() {
    kiosk.value = !kiosk.value
    setKiosk(kiosk.value)
    toast(kiosk.value ? t('Kiosk mode on — Home opens on Start screening') : t('Kiosk mode off'))
  }

  return { haptics, kiosk, toggleHaptics, toggleKiosk, chooseLanguage }
}
