import { computed, type Ref, ref, watch } from 'vue'
import type { Camera } from '@/shell/plugins/cameraStream'

export type Torch = ReturnType<typeof createTorch>

/** The light of the camera that is on. */
export function createTorch(camera: Ref<Camera | null>) {
  /** "auto" when a dark scene has switched it on. */
  const mode = ref<'off' | 'manual' | 'auto'>('off')
  watch(camera, () => (mode.value = 'off'), { flush: 'sync' })

  async function setTorch(on: boolean, by: 'manual' | 'auto') {
    const asked = camera.value
    if (!asked?.hasTorch) return
    const [{ status }] = await Promise.allSettled([asked.setTorch(on)])
    if (camera.value === asked) mode.value = on && status === 'fulfilled' ? by : 'off'
  }

  return {
    mode,
    isSupported: computed(() => camera.value?.hasTorch === true),
    isOn: computed(() => mode.value !== 'off'),
    setTorch,
  }
}
