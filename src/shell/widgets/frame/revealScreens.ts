/** @english */
const OPEN_DIALOG = ':is(ion-modal, ion-alert, ion-action-sheet):not(.overlay-hidden)'

function revealScreens() {
  if (document.querySelector(OPEN_DIALOG)) return
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden')
}

// The kit hides the screens from screen readers until its last dialog goes. When two go at once, as
// a sheet and the question over it do with their screen, it takes neither for the last.
for (const event of ['ionModalDidDismiss', 'ionAlertDidDismiss']) {
  document.addEventListener(event, () => queueMicrotask(revealScreens))
}
