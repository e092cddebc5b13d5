import { computed, ref, shallowRef, watch } from 'vue'
import type { TemperatureUnit } from '@/records/kinds/codes'
import { celsiusOf, isFever, oneDecimal, toCelsius } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'

export interface BoothTemperature {
  value: number
  unit: TemperatureUnit
}

export type Booth = ReturnType<typeof createBooth>

export const celsiusIn = ({ value, unit }: BoothTemperature) =>
  celsiusOf({ temperature_value: value, temperature_unit: unit })

export const isFeverish = (reading: BoothTemperature | null) =>
  reading !== null && isFever(celsiusIn(reading))

/** A reading as the server tells the temperature of a traveller. */
export function observedTemperature(reading: BoothTemperature) {
  const display = `${oneDecimal(reading.value)} °${reading.unit}`
  return { ...reading, celsius: celsiusIn(reading), display, source: 'observed' }
}

/**
 * The officer's own reading, which goes with the next scan in place of the traveller's. It is the
 * first traveller's whose pass follows, or whose pass is in hand (`hasTraveller`) when it is made,
 * and none of the next one's.
 */
export function createBooth(hasTraveller = () => false) {
  const temperature = shallowRef<BoothTemperature | null>(null)
  const isOpen = ref(false)
  const typed = ref('')
  const unit = ref<TemperatureUnit>('C')

  const text = computed(() =>
    temperature.value ? observedTemperature(temperature.value).display : '',
  )

  let isOfTraveller = false
  let lastTraveller: { pass: string; reading: BoothTemperature | null } | null = null
  watch([typed, temperature], () => (isOfTraveller = hasTraveller()), { flush: 'sync' })

  /** False when what is typed is no temperature, which the officer is then told. */
  function applyBoothTemperature() {
    const value = Number.parseFloat(typed.value.replace(',', '.'))
    const celsius = toCelsius(value, unit.value)
    if (celsius === null || celsius < 30 || celsius > 45) {
      void castrelToast(
        celsius === null
          ? t('Enter a number, e.g. 36.8')
          : t('Outside 30–45 °C — check the thermometer.'),
      )
      return false
    }
    temperature.value = { value: Number(oneDecimal(value)), unit: unit.value }
    isOpen.value = false
    return true
  }

  /** Takes what is typed as if it had been applied. */
  const takeTyped = () => typed.value.trim() === '' || applyBoothTemperature()

  function clearBoothTemperature() {
    temperature.value = null
    typed.value = ''
  }

  function endTraveller(pass: string) {
    if (!isOfTraveller) return
    lastTraveller = { pass, reading: temperature.value }
    clearBoothTemperature()
  }

  /** Whoever comes again at once is not measured again. A code without a reference names nobody. */
  function beginTraveller(pass: string) {
    if (pass && lastTraveller?.pass === pass && !temperature.value) {
      temperature.value = lastTraveller.reading
    }
    isOfTraveller = true
    lastTraveller = null
  }

  /** No pass has followed the reading yet. */
  const isUnused = () => !isOfTraveller

  return {
    temperature,
    text,
    isOpen,
    typed,
    unit,
    applyBoothTemperature,
    takeTyped,
    clearBoothTemperature,
    beginTraveller,
    endTraveller,
    isUnused,
  }
}
