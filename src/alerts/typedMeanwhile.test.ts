/*
 * Checks what can still be changed on a screen while a save is under way. Both tests hold back an
 * answer with `holdBack`, act in the meantime, then release it and look at what was sent or kept.
 */
import { expect, it, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { appears, find, openScreen, press, told, type } from '@/shell/testing'
import { act, follow, holdBack, posted } from './followUp/testing'
import { startWithAlerts } from './lifecycle/testing'

it('no symptom can be ticked while the answer is being saved, as it would not be sent', async () => {
  const server = startPhone()
  follow(server, 'Ada')
  await openScreen('/FollowUpQueue', 'screener')
  await act('Ada', 'Record: Has symptoms…')
  await press('Fever')
  const release = holdBack('/outcome')
  // The save is still unanswered when Bleeding is tapped.
  await press('Save answer', 'Bleeding')
  expect(find('Bleeding')?.getAttribute('aria-pressed')).toBe('false')
  release()
  await told('Saved. An alert was raised for the district team.')
  // Lists must match in length, so a second symptom or a second request would fail here.
  expect(posted(server, 'outcome')).toMatchObject([{ symptom_codes: ['fever'] }])
})

it('a war room form is locked while it is sent, and a comment that is begun meanwhile stays', async () => {
  const { open } = startWithAlerts('pheoc')
  await openScreen(`/alerts/${open.id}/war-room`, 'pheoc')
  await appears('Geography & routing')
  await press('More actions', /^Escalate Route/)
  // The sheet may still be opening, so the typing is retried until it works.
  await vi.waitFor(() => type('Reason (≥10 chars) *', 'Too many cases for us'))
  const escalate = holdBack('/escalate')
  await press('Escalate')
  expect(document.querySelector('ion-modal textarea')?.matches(':disabled')).toBe(true)
  escalate()
  await vi.waitFor(() => expect(find('Cancel')).toBeUndefined())

  await press('Comments')
  await type('Add a comment…', 'First')
  const post = holdBack('/comments')
  await press('Post')
  await type('Add a comment…', 'A second case at home')
  post()
  await appears(/Esther Tembo · .* First/)
  await vi.waitFor(() => expect(find('Post')).toBeDefined())
  // The answer to the first comment must not empty the field that now holds the second.
  expect(document.querySelector('textarea')?.value).toBe('A second case at home')
})
