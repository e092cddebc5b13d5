/*
 * Mounts a sheet inside a screen and steers it through one ref, whose text is both the title and,
 * when not empty, the sign to be open. The cases close it by its button, by its owner and by
 * leaving the screen, and tell from the ref and the document what happened.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { appears, goTo, openScreen, press } from '@/shell/testing'
import ScreenFrame from '../frame/ScreenFrame.vue'
import BottomSheet from './BottomSheet.vue'

const sheet = () => document.querySelector('ion-modal.show-modal')
const isGone = () => vi.waitFor(() => expect(sheet()).toBeNull())

async function openSheet(mayClose: () => boolean) {
  const name = ref('')
  const onClose = () => (name.value = '')
  const component = defineComponent(() => () => {
    const props = {
      open: name.value !== '',
      title: name.value,
      closeText: 'Done',
      mayClose,
      onClose,
    }
    return h(ScreenFrame, { title: 'People' }, () => h(BottomSheet, props, () => 'Details'))
  })
  await openScreen('/people', {}, [{ path: '/people', component }])
  // Set once the screen stands, so the sheet gets its title in the same step that opens it.
  name.value = 'Grace Okello'
  await appears('Details')
  return name
}

test('a sheet is named as it opens, and asks before the user closes it', async () => {
  // The first press of Done is refused and later ones are granted.
  const mayClose = vi.fn(() => true).mockReturnValueOnce(false)
  const name = await openSheet(mayClose)
  const dialog = () => sheet()?.shadowRoot?.querySelector('[role=dialog]')
  await vi.waitFor(() => expect(dialog()?.getAttribute('aria-label')).toBe('Grace Okello'))
  await press('Done')
  await vi.waitFor(() => expect(mayClose).toHaveBeenCalled())
  expect(sheet()).not.toBeNull()
  await press('Done')
  await vi.waitFor(() => expect(name.value).toBe(''))
})

test('a sheet goes unasked when its owner closes it', async () => {
  // With a `mayClose` that always refuses, the sheet can go only if the owner's closing does not
  // depend on it.
  const name = await openSheet(() => false)
  name.value = ''
  await isGone()
})

test('a sheet does not stay over the next screen', async () => {
  const name = await openSheet(() => false)
  await goTo('/home')
  await isGone()
  // The ref empties only through `onClose`, so the owner has been told as well.
  await vi.waitFor(() => expect(name.value).toBe(''))
})
