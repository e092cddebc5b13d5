import { menuController } from '@ionic/vue'
import type { Router } from 'vue-router'

export const MENU_ID = 'app-menu'
/** The element that shows the current screen; the menu slides over it. */
export const MAIN_CONTENT_ID = 'main-content'

let opener: Element | null = null

export async function openAppMenu() {
  opener = document.activeElement
  await menuController.open(MENU_ID)
}

/** Closing takes the focus away, so a closed menu is left alone. */
export async function closeAppMenu() {
  if (await menuController.isOpen(MENU_ID)) await menuController.close(MENU_ID)
}

export async function navigateFromMenu(router: Router, route: string) {
  await closeAppMenu()
  await router.push(route)
}

/** Puts the focus back on the button that opened the menu, unless it has moved on since. */
export function returnFocusFromMenu() {
  if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus()
  opener = null
}
