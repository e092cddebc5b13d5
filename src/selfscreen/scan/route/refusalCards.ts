/*
 * Builds the cards for scans that end without a recorded screening: a pass refused for its status,
 * post or country, a code that is no valid pass, and a write that failed. For a refusal, the
 * server's next action selects the card, and the ways on are added afterwards according to whether
 * the traveller is ill. The other two cards bring their own buttons. Building a card changes
 * nothing, since each button only holds a function that is later given the scanner.
 */
import { type MaybeUser, userScope } from '@/records/access/roles'
import { readSession } from '@/records/access/session'
import { t, tf } from '@/shell/language/translate'
import { dotted, upperKey } from '@/shell/wording'
import { capitalizeWord, labelOf } from '../../passLabels'
import { button, byHand, next, withoutPass } from './cardButtons'
import { bandWord, distanceText, travellerRow } from './cardRows'
import type { ResultCard } from './resultCard'
import { isRefusal, type PassRouteResponse, type RouteData } from './routeCalls'

const BLOCKED_REASONS = new Map([
  ['', 'Blocked'],
  ['REVOKED', 'Revoked'],
  ['EXPIRED', 'Expired'],
])

/**
 * Falls from the post's name to its code, then to the code of the user's scope, and last to a
 * general wording, so a missing user still gets a label.
 */
export function postLabel(user: MaybeUser) {
  const post = user?.poe_name || user?.poe_code || userScope(user).code || t('Port of entry')
  return post.toUpperCase()
}

/** The card for a genuine pass that cannot be used here; null for any other answer. */
export function refusalCard(answer: PassRouteResponse, ref: string, isIll: boolean) {
  const card = refusalOf(answer, ref)
  // Spread last, the shared buttons set primary and cancel but leave a secondary one, such as the
  // full record on a blocked pass, in place. An ill traveller gets recording by hand as the
  // primary button; otherwise that is the cancel button and the next traveller comes first.
  return card && { ...card, ...withoutPass(isIll) }
}

function refusalOf({ data, message }: PassRouteResponse, ref: string) {
  if (data.next_action === 'WRONG_POE') return wrongPoeCard(data, message, ref)
  if (data.next_action === 'WRONG_COUNTRY') return wrongCountryCard(message, ref)
  return data.next_action === 'BLOCKED' ? blockedCard(data, message, ref) : null
}

function blockedCard(data: RouteData, message: string, scannedRef: string): ResultCard {
  const { blocked_reason: reason, public_ref: ref } = data
  // The card shows the reference from the answer, while the detail button falls back to the
  // scanned one when that is empty.
  const blocked = {
    kind: 'warn',
    nextAction: 'BLOCKED',
    ref,
    secondary: button(t('Full record'), scanner => scanner.openDetail(ref || scannedRef)),
  } as const
  // A used pass gets a milder card than the other blocked ones: no stop signal, and the server's
  // message goes into the foot instead of the body.
  if (upperKey(reason) === 'USED') {
    return {
      ...blocked,
      title: t('Already presented'),
      rows: [travellerRow(data), { k: t('Status'), v: t('Used · no record linked') }],
      foot: message || t('Record the screening by hand'),
    }
  }
  return {
    ...blocked,
    title: t('Pass cannot be used'),
    rows: [
      { k: t('Pass'), v: labelOf(BLOCKED_REASONS, reason, capitalizeWord(reason)), alert: true },
      travellerRow(data),
      { k: t('Risk'), v: bandWord(data.risk_band) },
    ],
    body: message || t('The pass was refused. Ask a supervisor to check it.'),
    foot: t('Nothing recorded'),
    signal: 'stop',
  }
}

function wrongPoeCard(data: RouteData, message: string, ref: string): ResultCard {
  const port = data.intended_poe_name || data.intended_poe_code || t('their declared port')
  const { distance_km: km, bearing_label: bearing } = data
  // The bearing is shown only beside a distance, so it is lost when the distance is null. A
  // distance of 0 still gives a row, because the test is for null and not for a falsy value.
  const direction = bearing && tf('{bearing} of here', { bearing })
  return {
    kind: 'redirect',
    nextAction: 'WRONG_POE',
    title: tf('Screen at {port}', { port }),
    ref,
    rows: [
      { k: t('Declared port'), v: port },
      { k: t('Your post'), v: postLabel(readSession()) },
      ...(km === null ? [] : [{ k: t('Distance'), v: dotted(`≈ ${distanceText(km)}`, direction) }]),
    ],
    body: message || tf('This traveller is registered for {port}.', { port }),
    foot: t("Nothing recorded here — protects that port's data"),
  }
}

function wrongCountryCard(message: string, ref: string): ResultCard {
  return {
    kind: 'bad',
    nextAction: 'WRONG_COUNTRY',
    title: t('Pass from another country'),
    ref,
    body: message || t('This pass was issued for another country. Nothing was recorded here.'),
    foot: t('Nothing recorded — screen the traveller by hand'),
    signal: 'stop',
  }
}

export function invalidCard(ref: string): ResultCard {
  return {
    kind: 'bad',
    nextAction: 'INVALID',
    title: t('Not a valid pass'),
    ref,
    body: t('This code is not a signed health pass. Nothing was accepted.'),
    foot: t('Damaged print? Type the reference instead'),
    signal: 'invalid',
    primary: button(t('Enter code'), scanner => scanner.openManualSheet()),
    secondary: next(),
    cancel: byHand(),
  }
}

/**
 * Trying again is offered only when the status is not a refusal, and recording by hand then moves
 * to the cancel button. After a refusal, recording by hand is the primary way on and there is no
 * cancel button.
 */
export function failedCard(message: string, status: number, ref: string): ResultCard {
  const isRefused = isRefusal(status)
  return {
    kind: 'bad',
    nextAction: 'FAILED',
    title: t('Screening not recorded'),
    ref,
    body: message,
    foot: isRefused
      ? t('The server refused this write — record the screening by hand')
      : t('The server did not answer — nothing was saved'),
    ...(isRefused
      ? { primary: byHand() }
      : { primary: button(t('Try again'), scanner => scanner.tryAgain()), cancel: byHand() }),
    secondary: next(),
  }
}
