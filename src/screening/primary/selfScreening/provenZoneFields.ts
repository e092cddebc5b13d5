import { mrzCheckDigit } from '@/recognition/mrz/characters'

/** A field whose check digit stands behind it and holds; null for any other. */
function provenField(line: string, start: number, end: number): string | null {
  const field = line.slice(start, end)
  const check = line.charAt(end)
  return /^\d$/.test(check) && mrzCheckDigit(field) === Number(check) ? field : null
}

function fieldsByLayout(lines: string[]) {
  const [first = '', second = ''] = lines
  const layout = lines.map(line => line.length).join(' ')
  if (layout === '30 30 30') {
    return {
      number: provenField(first, 5, 14),
      birth: provenField(second, 0, 6),
      nationality: second.slice(15, 18),
    }
  }
  const isVisa = first.startsWith('V')
  if (isVisa || (layout !== '44 44' && layout !== '36 36')) return null
  return {
    number: provenField(second, 0, 9),
    birth: provenField(second, 13, 19),
    nationality: second.slice(10, 13),
  }
}

/**
 * Number, birth date (YYMMDD) and nationality as they stand in a machine-readable zone, filler
 * included. Null unless the zone is a passport's or a card's and proves number and birth date.
 */
export function provenZoneFields(lines: readonly string[]) {
  const fields = fieldsByLayout(lines.map(line => line.toUpperCase().replace(/\s+/g, '')))
  if (!fields?.number || !fields.birth) return null
  const { number, birth, nationality } = fields
  return { number, birth, nationality }
}
