import type { AuthSession } from '@/records/access/session'
import { deviceStorage } from '@/records/keyValueStorage'

const skipKey = ({ id }: AuthSession) => `welcome.skip_for_user_${id}`

/** Whether this user wants the home page first after signing in. */
export const skipsWelcome = (user: AuthSession) => deviceStorage.get(skipKey(user)) === '1'

export function setSkipsWelcome(user: AuthSession, skips: boolean) {
  deviceStorage.set(skipKey(user), skips ? '1' : '0')
}
