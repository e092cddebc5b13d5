/** A long form is refused at its foot: this brings the first field that was marked into sight. */
export function showFirstMistake(form: Element | null) {
  form?.querySelector('.field__error')?.scrollIntoView({ block: 'center' })
}
