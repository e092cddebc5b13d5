import { computed, ref } from 'vue'
import { filterSheetOptions, type SelectSheetOption, sheetSections } from './options'

export const NO_ROW = -1

/** The rows that a sheet lists for its query, and the one that the keyboard stands on. */
export function useSheetCursor(options: () => SelectSheetOption[]) {
  const query = ref('')
  /** A position among the matches, or `NO_ROW`. */
  const active = ref(NO_ROW)
  const matches = computed(() => filterSheetOptions(options(), query.value))
  const sections = computed(() => sheetSections(matches.value, query.value))

  function reset(selectedIndex: number) {
    query.value = ''
    active.value = matches.value.findIndex(match => match.index === selectedIndex)
  }

  function search(text: string) {
    query.value = text
    active.value = NO_ROW
  }

  /** Goes to the next row that can be picked, and stays where there is none. */
  function step(direction: 1 | -1, from = active.value) {
    const beforeFirst = direction === 1 ? NO_ROW : matches.value.length
    let position = (from === NO_ROW ? beforeFirst : from) + direction
    while (matches.value[position]?.option.disabled) position += direction
    if (matches.value[position]) active.value = position
  }

  /** The row that Enter picks: the active one, or the only one that can be picked. */
  function rowForEnter() {
    if (active.value !== NO_ROW) return matches.value[active.value]
    const enabled = matches.value.filter(match => !match.option.disabled)
    return enabled.length === 1 ? enabled[0] : undefined
  }

  return { query, active, matches, sections, reset, search, step, rowForEnter }
}
