// @vitest-environment node
import { describe, expect, it } from 'vitest'
import {
  decimalRemainder,
  gs1Mod10Valid,
  luhnValid,
  mod11_10Valid,
  verhoeffValid,
} from './checkDigits'

describe('check digits', () => {
  it.each([
    ['Luhn', luhnValid, '79927398713'],
    ['Verhoeff', verhoeffValid, '2363'],
    ['Verhoeff', verhoeffValid, '84736430954837284567892'],
    ['MOD 11,10', mod11_10Valid, '794623'],
    ['GS1', gs1Mod10Valid, '4006381333931'],
  ])('%s accepts its example and no number that is one digit away', (_, isValid, number) => {
    expect(isValid(number)).toBe(true)
    // Nine wrong digits are tried in each place, so the eleven-digit Luhn example alone gives 99
    // slips.
    const slips = [...number].flatMap((digit, place) =>
      [...'0123456789'.replace(digit, '')].map(
        other => number.slice(0, place) + other + number.slice(place + 1),
      ),
    )
    expect(slips.filter(isValid)).toEqual([])
  })

  it('refuses whatever is not digits alone', () => {
    // MOD 11,10 is left out because it takes digits as a precondition. Without the digit test, an
    // empty text would sum to zero and pass the Luhn check.
    for (const isValid of [luhnValid, verhoeffValid, gs1Mod10Valid]) {
      expect(['', ' 0', '-0', '0A', '٠'].filter(isValid)).toEqual([])
    }
    expect(luhnValid('0')).toBe(true)
  })

  it('divides numbers that no double holds', () => {
    // Eighteen nines lie beyond 2^53, so the expected remainder is computed with BigInt.
    expect(decimalRemainder('999999999999999999', 97)).toBe(Number(999999999999999999n % 97n))
  })
})
