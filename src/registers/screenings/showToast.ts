import { toastChannel } from '../toast'

export const showToast = toastChannel(3200)
