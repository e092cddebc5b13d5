import { ref } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { KIOSK_KEY } from '@/records/storageKeys'
import { loadDictionary } from '@/shell/language/dictionaries'
import { LANG_NAMES, type Lang } from '@/shell/language/languages'
import { isPageTranslatedOtherwise, translatePageTo } from '@/shell/language/pageLanguage'
import { currentLang, setLang, t, tf } from '@/shell/language/translate'
import { hapticLight, hapticsEnabled, setHapticsEnabled } from '@/shell/plugins/haptics'
import { useView } from '@/shell/screen/useView'
import { toast } from './toast'

const isKioskOn = () => deviceStorage.get(KIOSK_KEY) === '1'

async function chooseLanguage(lang: Lang) {
  if (lang === currentLang.value) return
  setLang(lang)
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
    enter() {
      haptics.value = hapticsEnabled()
      kiosk.value = isKioskOn()
    },
  })

  function toggleHaptics() {
    haptics.value = !haptics.value
    setHapticsEnabled(haptics.value)
    if (haptics.value) void hapticLight()
    toast(haptics.value ? t('Haptic feedback enabled') : t('Haptic feedback disabled'))
  }

  function toggleKiosk() {
    kiosk.value = !kiosk.value
    deviceStorage.set(KIOSK_KEY, kiosk.value ? '1' : '0')
    toast(kiosk.value ? t('Kiosk mode on — Home opens on Start screening') : t('Kiosk mode off'))
  }

  return { haptics, kiosk, toggleHaptics, toggleKiosk, chooseLanguage }
}
