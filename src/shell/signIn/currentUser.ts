import { shallowRef } from 'vue'
import type { AuthSession } from '@/records/access/session'

/** Whose application this is right now; null brings the sign-in to the front. */
export const currentUser = shallowRef<AuthSession | null>(null)
