/*
 * Supplies the texts of the cards. It begins with the bundled help, so there is something to show
 * at once, and swaps in the loaded document when that arrives. `textsOf` and `versionLine` read
 * the same ref and so follow the change.
 */
import { computed, shallowRef } from 'vue'
import {
  bundledHelpContent,
  type LoadedHelpDocument,
  loadHelpContent,
} from '@/shell/help/helpContent'
import type { HelpSection } from '@/shell/help/helpMarkdown'
import { t, tf } from '@/shell/language/translate'
import type { CapabilityCard } from './capabilityCards'

export type CardTexts = Omit<HelpSection, 'id' | 'meta'>

const DOCUMENT_KEY = 'capabilities-help'

const SOURCE_WORDS: Record<LoadedHelpDocument['source'], string> = {
  server: 'updated from the server',
  cache: 'last fetched copy',
  bundled: 'bundled copy',
}

/** The newest help within reach. Whatever it leaves out, the built-in copy fills in. */
export function useCardTexts() {
  // Kept apart from `help`, as it still fills the gaps after a newer document has taken over.
  const bundled = bundledHelpContent(DOCUMENT_KEY)
  const help = shallowRef<LoadedHelpDocument>({ ...bundled, source: 'bundled' })
  void loadHelpContent(DOCUMENT_KEY).then(loaded => (help.value = loaded))

  function textsOf({ id, title }: CapabilityCard): CardTexts {
    const section = help.value.byId.get(id)
    // Works for text and lists alike, since both have a length. A newer section with a description
    // but `howTo: []` keeps its description and takes the bundled steps.
    const having = (part: keyof CardTexts) =>
      section?.[part].length ? section : bundled.byId.get(id)
    return {
      title: section?.title || title,
      description: having('description')?.description ?? '',
      howTo: having('howTo')?.howTo ?? [],
      troubleshoot: having('troubleshoot')?.troubleshoot ?? [],
    }
  }

  const versionLine = computed(() =>
    tf('Guide text v{version} · {source}', {
      version: help.value.version || '—',
      source: t(SOURCE_WORDS[help.value.source]),
    }),
  )
  return { textsOf, versionLine }
}
