/*
 * Builds the list first and hands that same list to the editor, so both share one selection.
 */
import { defineScreenState } from '@/shell/screen/screenState'
import { useReferenceEditor } from './editor/useReferenceEditor'
import { usePoeList } from './usePoeList'

export const [providePoes, usePoes] = defineScreenState(() => {
  const list = usePoeList()
  return { list, editor: useReferenceEditor(list) }
})
