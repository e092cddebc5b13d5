// @vitest-environment node
import { expect, test } from 'vitest'
import { decodeBarcode } from '@/recognition/barcodes/decodeBarcode'
import { readMrz } from '@/recognition/mrz/readMrz'
import { cardLines, passportLines } from '@/recognition/mrz/testDocuments'
import { passTokenFromText } from '@/recognition/passToken'
import { boardingPassPayload } from './pictures'
import { CARD_HOLDER, JOURNEY, PASS_HOLDER, PASS_TOKEN, PASSPORT_HOLDER } from './practiceDocuments'
import { documentSite } from './site'

// Each holder is paired with the function that writes the lines for that kind of paper; `%#` puts
// the row's index into the test's name.
test.each([
  [PASSPORT_HOLDER, passportLines],
  [PASS_HOLDER, passportLines],
  [CARD_HOLDER, cardLines],
])('the zone of practice document %# passes the checks of its issuer', (holder, linesOf) => {
  const reading = readMrz(linesOf(holder).join('\n'))
  expect(reading).toMatchObject({ valid: true, documentNumber: holder.number })
})

test('the practice codes are a boarding pass and a health pass', async () => {
  const pass = await decodeBarcode({ format: 'PDF417', rawValue: boardingPassPayload(JOURNEY) })
  // The surname is what stands before the slash in the journey's name.
  expect(pass).toMatchObject({ category: 'boarding_pass', surname: 'WANJIRU' })
  // The token must come back unchanged, since the picture encodes it as it is.
  expect(passTokenFromText(PASS_TOKEN)).toBe(PASS_TOKEN)
})

test('the page for newcomers draws every document', async () => {
  const page = await (await documentSite.request('/documents/')).text()
  // Each sheet opens one `<svg`, and `text` escapes `<`, so printed words cannot add to the count.
  expect(page.match(/<svg/g)?.length).toBeGreaterThanOrEqual(5)
})
