import { errorText } from '@/records/logger/errorText'

export interface CopyOutcome {
  /** The way that worked; null when the text was not copied. */
  way: 'clipboard' | 'field' | null
  /** The platform's words for why it was not. */
  failure: string
}

/** Puts a text on the clipboard; where that is missing or refuses, through a hidden field. */
export async function copyText(text: string): Promise<CopyOutcome> {
  let failure = 'the copy command was refused'
  if (navigator.clipboard?.writeText) {
    try {
      await navigator.clipboard.writeText(text)
      return { way: 'clipboard', failure: '' }
    } catch (error) {
      failure = errorText(error)
    }
  }
  return copyThroughField(text) ? { way: 'field', failure: '' } : { way: null, failure }
}

function copyThroughField(text: string) {
  const focused = document.activeElement
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  field.style.cssText = 'position: fixed; left: -9999px'
  // An open sheet takes the focus back from whatever lies outside it.
  ;(focused?.closest('.sheet-frame') ?? document.body).append(field)
  try {
    field.select()
    return document.execCommand('copy')
  } catch {
    return false // The platform has no copy command.
  } finally {
    field.remove()
    if (focused instanceof HTMLElement) focused.focus()
  }
}
