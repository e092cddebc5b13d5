import { computed, ref, shallowRef } from 'vue'
import type { TemperatureUnit } from '@/records/kinds/codes'
import { oneDecimal, toCelsius } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'

export interface BoothTemperature {
  value: number
  unit: TemperatureUnit
}

export type Booth = ReturnType<typeof createBooth>

/** The officer's own reading, which goes with the next scan in place of the traveller's. */
export function createBooth() {
  const temperature = shallowRef<BoothTemperature | null>(null)
  const isOpen = ref(false)
  const typed = ref('')
  const unit = ref<TemperatureUnit>('C')

  const text = computed(() => {
    const reading = temperature.value
    return reading ? `${oneDecimal(reading.value)} °${reading.unit}` : ''
  })

  function applyBoothTemperature() {
    const value = Number.parseFloat(typed.value.replace(',', '.'))
    const celsius = toCelsius(value, unit.value)
    if (celsius === null) return void castrelToast(t('Enter a number, e.g. 36.8'))
    if (celsius < 30 || celsius > 45) {
      return void castrelToast(t('Outside 30–45 °C — check the thermometer.'))
    }
    temperature.value = { value: Number(oneDecimal(value)), unit: unit.value }
    isOpen.value = false
  }

  function clearBoothTemperature() {
    temperature.value = null
    typed.value = ''
  }

  return { temperature, text, isOpen, typed, unit, applyBoothTemperature, clearBoothTemperature }
}
