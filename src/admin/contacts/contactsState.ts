/*
 * Builds the roster first, since the filters work on it, and gives the editor both, so that a new
 * contact can start at the place chosen in the list.
 */
import { defineScreenState } from '@/shell/screen/screenState'
import { useContactEditor } from './editor/useContactEditor'
import { useRosterFilters } from './list/useRosterFilters'
import { useRoster } from './useRoster'

export const [provideContacts, useContacts] = defineScreenState(() => {
  const roster = useRoster()
  const list = useRosterFilters(roster)
  return { roster, list, editor: useContactEditor(roster, list.filters) }
})
