import type { App } from 'vue'
import { consoleOutput } from './consoleOutput'
import { errorText } from './errorText'
import { logger } from './logger'

/** Logs errors that nobody caught, and images, scripts and styles that did not load. */
export function hookPageErrors() {
  // Failures of elements do not bubble: only a capturing listener hears of them.
  window.addEventListener('error', logPageError, { capture: true })
  window.addEventListener('unhandledrejection', ({ reason }) => {
    const isError = reason instanceof Error
    logger.error((typeof reason === 'string' ? reason : reason?.message) || 'Unhandled rejection', {
      source: 'unhandledrejection',
      error: isError ? reason : null,
      extra: !isError && typeof reason === 'object' ? reason : null,
    })
  })
}

function logPageError({ target, message, error, filename, lineno, colno }: ErrorEvent) {
  if (
    target instanceof HTMLImageElement ||
    target instanceof HTMLScriptElement ||
    target instanceof HTMLLinkElement
  ) {
    const address = target instanceof HTMLLinkElement ? target.href : target.src
    logger.warn(`Resource load failed: ${address || target.tagName}`, { source: 'resource' })
    return
  }
  logger.error(message || 'Page error', { source: filename || 'window', error, lineno, colno })
}

/** Logs what fails inside components. These hooks silence the console, so they write there too. */
export function hookComponents(app: App) {
  app.config.errorHandler = (error, instance, info) => {
    const { name, __name } = instance?.$options ?? {}
    logger.error(errorText(error) || 'Component error', {
      source: `vue:${info}`,
      error,
      extra: { component_name: name ?? __name ?? null },
    })
    consoleOutput.error(error)
  }
  app.config.warnHandler = (message, _instance, trace) => {
    logger.warn(message, { source: 'vue:warn', stack: trace })
    consoleOutput.warn(`[Vue warn]: ${message}${trace}`)
  }
}
