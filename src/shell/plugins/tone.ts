import { errorText } from '@/records/logger/errorText'

interface ToneShape {
  /** The loudest it gets, from 0 to 1. */
  gain?: number
  /** Keeps its loudness to the end, where it would fade. */
  steady?: boolean
}

/** An exponential ramp can neither start nor end at nothing. */
const SILENT = 0.0001
const ATTACK_S = 0.01
const TAIL_S = 0.02

let audio: AudioContext | undefined

/** A short synthesized tone; a phone that cannot or may not play it stays silent. */
export function playTone(
  hertz: number,
  ms: number,
  delaySeconds = 0,
  wave: OscillatorType = 'sine',
  { gain = 0.6, steady = false }: ToneShape = {},
) {
  try {
    audio ??= new AudioContext()
    // A browser suspends the output until the page has been touched, and after a phone call.
    if (audio.state === 'suspended') audio.resume().catch(noteSilence)
    const start = audio.currentTime + delaySeconds
    const end = start + ms / 1000
    const oscillator = audio.createOscillator()
    oscillator.type = wave
    oscillator.frequency.value = hertz
    const volume = audio.createGain()
    volume.gain.setValueAtTime(SILENT, start)
    volume.gain.exponentialRampToValueAtTime(gain, start + ATTACK_S)
    if (steady) volume.gain.setValueAtTime(gain, end - ATTACK_S)
    volume.gain.exponentialRampToValueAtTime(SILENT, end)
    oscillator.connect(volume).connect(audio.destination)
    oscillator.start(start)
    oscillator.stop(end + TAIL_S)
  } catch (error) {
    noteSilence(error)
  }
}

function noteSilence(error: unknown) {
  console.debug('[tone] not played:', errorText(error))
}
