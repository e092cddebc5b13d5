/*
 * Speaks scan results through the browser's speech synthesis while the switch is on. The switch is
 * read from device storage once, when an instance is created, and written back on each toggle, so
 * an instance made earlier does not notice another one's change.
 */
import { readonly, ref } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { t } from '@/shell/language/translate'

const READ_ALOUD_KEY = 'scan.tts.v1'

export type ReadAloud = ReturnType<typeof createReadAloud>

/** Ends what is being said, and says the text. A phone without a voice stays silent. */
function say(text?: string) {
  try {
    globalThis.speechSynthesis?.cancel()
    if (text) globalThis.speechSynthesis?.speak(new SpeechSynthesisUtterance(text))
  } catch (error) {
    console.debug('[scan] not spoken:', errorText(error))
  }
}

export function createReadAloud() {
  const isOn = ref(deviceStorage.get(READ_ALOUD_KEY) === '1')

  function speakResult(text: string) {
    if (isOn.value) say(text)
  }

  function toggleReadAloud() {
    isOn.value = !isOn.value
    deviceStorage.set(READ_ALOUD_KEY, isOn.value ? '1' : '0')
    // Switching off passes no text, which just cuts short what is being said.
    say(isOn.value ? t('Reading results aloud') : undefined)
  }

  return { isOn: readonly(isOn), speakResult, toggleReadAloud }
}
