import { collapseSpaces, type SelectSheetOption } from './options'
import { openSelectSheet } from './selectSheet'
import { sheetTitle, withoutEdgeDashes } from './title'

function sheetOptions(select: HTMLSelectElement): SelectSheetOption[] {
  return Array.from(select.options, (option, index) => {
    const group = option.closest('optgroup')
    return {
      value: option.value,
      label: collapseSpaces(option.label) || '—',
      disabled: option.disabled || Boolean(option.hidden) || Boolean(group?.disabled),
      group: collapseSpaces(group?.label) || undefined,
      placeholder: index === 0 && option.value === '',
    }
  })
}

/** A label may enclose its select, whose options are no part of the name. */
function labelText(label: Element | null | undefined) {
  const copy = label?.cloneNode(true)
  if (!(copy instanceof Element)) return ''
  for (const select of copy.querySelectorAll('select')) select.remove()
  return copy.textContent
}

export function titleForNativeSelect(select: HTMLSelectElement, placeholder = '') {
  const labelIds = collapseSpaces(select.getAttribute('aria-labelledby')).split(' ')
  return sheetTitle([
    select.dataset.sheetTitle,
    select.getAttribute('aria-label'),
    labelIds.map(id => document.getElementById(id)?.textContent ?? '').join(' '),
    labelText(select.labels[0]),
    labelText(select.parentElement?.querySelector(':scope > label')),
    withoutEdgeDashes(placeholder),
  ])
}

/** Hands the choice over as the platform's own picker would: by the select's value and events. */
export function openSheetForNativeSelect(select: HTMLSelectElement) {
  const options = sheetOptions(select)
  const placeholder = options[0]?.placeholder ? options[0].label : ''
  const answer = openSelectSheet({
    title: titleForNativeSelect(select, placeholder),
    options,
    selectedIndex: select.selectedIndex,
    anchor: select,
  })
  return answer.then(index => {
    if (index !== null) choose(select, index, options[index]?.value)
    select.focus()
  })
}

/** The options may have changed while the sheet was open; the pick is then dropped. */
function choose(select: HTMLSelectElement, index: number, value: unknown) {
  if (select.options[index]?.value !== value || select.selectedIndex === index) return
  select.selectedIndex = index
  select.dispatchEvent(new Event('input', { bubbles: true }))
  select.dispatchEvent(new Event('change', { bubbles: true }))
}
