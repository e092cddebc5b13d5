/*
 * Divides the text boxes of a page between its holder and other people. Boxes are first cut where
 * another person's part begins, then put into rows and columns. Labels and persons next claim
 * their values from one shared pool, so that a box serves one of them at most. Each label then
 * goes with its values as one entry to findOthers, whose answer sorts the boxes. Boxes are told
 * apart by object identity throughout, since the two halves of a cut box share one position.
 */
import type { OcrBox } from '../../ocrLine'
import { foldForMatching } from '../../textMatching'
import { matchFieldLabel } from '../pairing/fieldLabel'
import {
  hasInlineValue,
  isPlacedText,
  lineHeightOf,
  neighbourOf,
  type PlacedLabel,
  type PlacedValue,
  sortLabels,
} from '../pairing/placedTexts'
import { inColumns, inRows, isBehind, type PageText } from './columns'
import { fieldKindOf } from './fieldKind'
import { type Entry, findOthers } from './findOthers'
import { splitAtPerson } from './holderLines'
import { peopleOnPage } from './peopleOnPage'
import { isHolderHeading, type PersonMention } from './personMention'

interface Text extends PageText {
  person: PersonMention | null
}

/** In whichever column it stands, such a label asks about the document. */
const isOfDocument = ({ label }: PlacedLabel) =>
  ['issue', 'expiry', 'ownNumber'].includes(fieldKindOf(foldForMatching(label)))

/** The boxes that each label and each person takes as its values. */
function valuesOf(columns: Text[][], lineHeight: number): Map<OcrBox, OcrBox[]> {
  const texts = columns.flat()
  // Persons and headings stay out of the pool, so no label can take one as its value.
  const ordinary = texts.filter(({ person, isHeading }) => !person && !isHeading)
  const { labels, free } = sortLabels(ordinary.map(({ box }) => box))
  const people = texts.flatMap(({ box, person }): PlacedLabel[] =>
    person && !person.hasValue ? [{ box, key: null, label: box.text, rest: '' }] : [],
  )
  const columnOf = new Map(columns.flatMap(column => column.map(({ box }) => [box, column])))
  const isWithin =
    (label: PlacedLabel) =>
    ({ box }: { box: OcrBox }) =>
      isOfDocument(label) || columnOf.get(box) === columnOf.get(label.box)

  const nearest = (label: PlacedLabel) =>
    neighbourOf(label, free.filter(isWithin(label)), lineHeight)?.value
  function nextBelow(label: PlacedLabel) {
    const { x, y, w, h } = label.box
    // With y 100, h 20, x 10 and w 80, the next text must start below 120 and between -70 and 90.
    const next = texts
      .filter(isWithin(label))
      .find(({ box }) => box.y > y + h && Math.abs(box.x - x) < w)
    // Where that text is a label or already taken, the search ends without a value instead of
    // going further down.
    return free.find(({ box }) => box === next?.box)
  }

  const values = new Map<OcrBox, OcrBox[]>()
  function give(box: OcrBox, value: PlacedValue | undefined) {
    if (!value) return
    // The value must still be in the pool: an index of -1 would remove the last one instead.
    free.splice(free.indexOf(value), 1)
    values.set(box, [...(values.get(box) ?? []), value.box])
  }
  // FATHER stands above the labels of his part, and their values are nearer to them.
  const seekers = [...labels.filter(label => !hasInlineValue(label)), ...people]
  for (const label of seekers) give(label.box, nearest(label))
  // A person's row in a table has no labels.
  for (const { box, person } of texts) {
    const behind = person ? texts.filter(text => isBehind(box, text.box)) : []
    for (const text of behind) {
      const value = free.find(each => each.box === text.box)
      // A row ends at the first text that is neither free nor this person's already, such as a
      // label or another person.
      if (!value && !values.get(box)?.includes(text.box)) break
      give(box, value)
    }
  }
  // Runs last and only for those still without a value, so that nearer claims come first.
  for (const label of seekers) if (!values.has(label.box)) give(label.box, nextBelow(label))
  return values
}

export interface PageParts {
  own: OcrBox[]
  others: OcrBox[]
}

/** The texts of a page that are its holder's, and those that belong to others. */
export function splitPage(allBoxes: readonly OcrBox[]): PageParts {
  const boxes = allBoxes.flatMap(box => {
    const texts = splitAtPerson(box.text)
    return texts.length === 1 ? [box] : texts.map(text => ({ ...box, text }))
  })
  const rows = inRows(boxes.filter(isPlacedText))
  const { people, isLabel } = peopleOnPage(rows.map(({ text }) => text))
  // Returns the boxes as they came, without the cuts made above.
  if (!people.some(Boolean)) return { own: [...allBoxes], others: [] }

  const texts = rows.map((box, place): Text => {
    const person = people[place] ?? null
    const isHeading = person ? person.isHeading && !person.hasValue : isHolderHeading(box.text)
    return {
      box,
      person,
      isHeading,
      isLabelled: isLabel(place) || Boolean(matchFieldLabel(box.text)),
    }
  })
  const lineHeight = lineHeightOf(rows)
  const columns = inColumns(texts, lineHeight)
  const values = valuesOf(columns, lineHeight)
  const labelled = new Set([...values.values()].flat())
  const entries = columns.flat().flatMap(({ box, person }): Entry<OcrBox>[] => {
    // A claimed value is read with its label and makes no entry by itself.
    if (labelled.has(box)) return []
    const items = [box, ...(values.get(box) ?? [])]
    const text = items.map(item => item.text).join(' ')
    // FATHER with a name beside it has two items, so findOthers does not open a section there.
    return [{ items, text, person, hasValue: person?.hasValue || items.length > 1 }]
  })
  const others = findOthers(entries)
  return {
    own: boxes.filter(box => !others.has(box)),
    others: boxes.filter(box => others.has(box)),
  }
}
