import { CAPTURE_MESSAGES } from './data/captureMessages'
import type { MessageKey } from './data/messages/en'
import { capApp } from './settings/captureApp'

/** A text of the capture screens. Unlike `t`, it never asks an outside service. */
export function captureText(key: MessageKey, values: Record<string, string | number> = {}): string {
  const message = CAPTURE_MESSAGES[capApp.settings.lang][key] ?? CAPTURE_MESSAGES.en[key] ?? key
  return Object.entries(values).reduce(
    (text, [name, value]) => text.replace(`{${name}}`, () => String(value)),
    message,
  )
}
