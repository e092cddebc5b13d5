/*
 * Turns a list of choices into the buttons of an Ionic action sheet and waits until it has gone.
 * Each button carries its place in the list, and that place leads back to the caller's value at
 * the end. Taps are held off around opening and closing, and the back key is bound to the sheet
 * before it is shown.
 */
import { actionSheetController } from '@ionic/vue'
import { t } from '@/shell/language/translate'
import { ICONS, type IconName } from '../icons'
import { ignoreTaps } from './ignoreTaps'
import { keepBackKey } from './keepBackKey'

export interface SheetChoice<Value> {
  value: Value
  label: string
  icon?: IconName
  /** The one in force now. */
  chosen?: boolean
  destructive?: boolean
  disabled?: boolean
}

interface ChoiceOptions {
  subtitle?: string
  cancelText?: string
}

/** The control kit takes an icon as the address of a picture. */
function iconAddress(name: IconName) {
  const path = `<path d="${ICONS[name]}" fill="none" stroke="currentColor" stroke-width="1.7" stroke-linecap="round" stroke-linejoin="round"/>`
  return `data:image/svg+xml;utf8,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${path}</svg>`
}

/** Offers a few choices; gives the value of the one pressed, or null when the sheet went otherwise. */
export async function choiceSheet<const Value>(
  title: string,
  choices: readonly SheetChoice<Value>[],
  { subtitle, cancelText = t('Cancel') }: ChoiceOptions = {},
): Promise<Value | null> {
  ignoreTaps()
  const buttons = choices.map(({ label, icon, chosen, destructive, disabled }, place) => ({
    text: label,
    icon: icon && iconAddress(icon),
    role: destructive ? 'destructive' : undefined,
    htmlAttributes: chosen ? { 'aria-current': 'true' } : undefined,
    disabled,
    data: { place },
  }))
  const sheet = await actionSheetController.create({
    header: title,
    subHeader: subtitle,
    cssClass: 'castrel-confirm-sheet',
    htmlAttributes: { translate: 'no' },
    buttons: [...buttons, { text: cancelText, role: 'cancel' }],
  })
  keepBackKey(sheet)
  void sheet.onWillDismiss().then(ignoreTaps)
  // Asked for before the sheet is presented, so that a very early dismissal is not missed.
  const dismissed = sheet.onDidDismiss<{ place: number }>()
  await sheet.present()
  // Creating and presenting take time, in which the first pane may run out; this one counts from
  // when the sheet is up.
  ignoreTaps()
  const { data } = await dismissed
  const choice = data && choices[data.place]
  // Tests the choice and not its value, so a value of 0 or '' is still given back.
  return choice ? choice.value : null
}
