import { errorText } from '@/records/logger/errorText'

type Notifier = typeof import('../notices/alertNotifier')
type Arguments<Name extends keyof Notifier> = Parameters<Notifier[Name]>

/** Loads the notifier with the first notice. A failure reaches neither the user nor the write. */
export async function raiseAlertNotice<Name extends keyof Notifier>(
  name: Name,
  ...values: Arguments<Name>
) {
  let notifier: Notifier
  try {
    notifier = await import('../notices/alertNotifier')
  } catch (error) {
    return console.debug('[notifier] import failed:', errorText(error))
  }
  try {
    await Reflect.apply(notifier[name], undefined, values)
  } catch (error) {
    console.debug('[notifier]', name, 'threw:', errorText(error))
  }
}
