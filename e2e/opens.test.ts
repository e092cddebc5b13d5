/*
 * Opens the built application once and checks its page title.
 */
import { expect, test } from 'vitest'
import { useApp } from './app'

const app = useApp()

test('the built application opens without an error', async () => {
  const page = await app.open()
  expect(await page.title()).toContain('ZUR Eveduzode')
})
