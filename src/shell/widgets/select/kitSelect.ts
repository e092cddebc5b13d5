/*
 * Reads an ion-select's options and possible titles into a request for the shared sheet, then
 * writes the answer back to the element. The index that comes back refers to the options as they
 * were when the sheet opened.
 */
import { collapseSpaces } from './options'
import { openSelectSheet } from './selectSheet'
import { sheetTitle, withoutEdgeDashes } from './title'

export function kitOptions(select: HTMLIonSelectElement) {
  return [...select.querySelectorAll('ion-select-option')]
}

function titleForKitSelect(select: HTMLIonSelectElement) {
  return sheetTitle([
    select.getAttribute('aria-label'),
    select.label,
    select.querySelector('[slot="label"]')?.textContent,
    select.closest('ion-item')?.querySelector('ion-label')?.textContent,
    withoutEdgeDashes(select.placeholder),
  ])
}

/** Like the kit's own pickers, but searchable: sets the value and tells it by the change event. */
export function openSheetForKitSelect(select: HTMLIonSelectElement) {
  const options = kitOptions(select).map(option => ({
    value: option.value,
    label: collapseSpaces(option.textContent) || '—',
    disabled: option.disabled,
  }))
  const answer = openSelectSheet({
    title: titleForKitSelect(select),
    options,
    selectedIndex: options.findIndex(option => option.value === select.value),
    anchor: select,
  })
  return answer.then(index => {
    const option = index === null ? undefined : options[index]
    // A dismissed sheet and a repeated choice both end here, so listeners hear of real changes
    // only.
    if (!option || option.value === select.value) return
    select.value = option.value
    const detail = { value: option.value }
    // Sent after the value is set, so a listener that reads the element finds the new choice.
    select.dispatchEvent(new CustomEvent('ionChange', { bubbles: true, detail }))
  })
}
