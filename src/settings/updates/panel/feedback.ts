import { shallowRef } from 'vue'

const SHOWN_MS = 4000

type FeedbackTone = 'success' | 'danger' | 'info'
export type ShowFeedback = (text: string, tone: FeedbackTone) => void

/** The line under the buttons. Every text starts a timer that empties it, whatever it shows by then. */
export function useFeedback() {
  const feedback = shallowRef<{ text: string; tone: FeedbackTone } | null>(null)
  const showFeedback: ShowFeedback = (text, tone) => {
    feedback.value = { text, tone }
    setTimeout(() => (feedback.value = null), SHOWN_MS)
  }
  return { feedback, showFeedback }
}
