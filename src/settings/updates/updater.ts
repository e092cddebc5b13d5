import { reactive } from 'vue'
import { useOtaUpdater } from '@/shell/updates/otaUpdater'

/** The bundle updater with its states as plain values, for whoever only watches and asks it. */
export const updater = reactive(useOtaUpdater())
