/** The only cache that the worker keeps. A new name throws the files of all earlier versions away. */
export const VERSION = 'poe-pwa-v1'

const STATIC_FILE =
  /\.(css|m?js|woff2?|[to]tf|eot|svg|png|jpe?g|gif|ico|webp|avif|json|webmanifest|wasm|bin|map)$/i

/** The document readers' code and model: several times the application, which opens without them. */
export const isReaderFile = (path: string) => /\.(wasm|bin)$/.test(path)

/** The key that the start page is kept under, for the worker's scope. */
export function shellPath(scope: URL) {
  return `${scope.pathname}index.html`
}

/**
 * Who answers a request: the worker as for a page of the application ("page") or one of its files
 * ("file"), or nobody but the browser. Calls to the app server are the browser's.
 */
export function handlingOf(request: Pick<Request, 'method' | 'mode' | 'url'>, scope: URL) {
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== scope.origin) return 'browser'
  if (!pathname.startsWith(scope.pathname)) return 'browser'
  if (request.mode === 'navigate') return 'page'
  return STATIC_FILE.test(pathname) ? 'file' : 'browser'
}

/** The site has other documents than the application: none of them may take its place offline. */
export function isStartPage(url: string, scope: URL) {
  return [scope.pathname, shellPath(scope)].includes(new URL(url).pathname)
}

function isOwnFile({ status, type }: Pick<Response, 'status' | 'type'>) {
  return status === 200 && type === 'basic'
}

/** A site may answer for a file that it lacks with its start page. */
export function isStorableFile(response: Pick<Response, 'status' | 'type' | 'headers'>) {
  return isOwnFile(response) && !response.headers.get('Content-Type')?.startsWith('text/html')
}

export function isStorableShell(response: Pick<Response, 'status' | 'type' | 'redirected'>) {
  return isOwnFile(response) && !response.redirected
}

/** Whether a page has the element that the application is drawn in. */
export const isApplication = (html: string) => /\sid=["']?app["'\s>]/i.test(html)

/**
 * Whether a page leads nowhere, as a notice of maintenance does. A site's own sign-in has a form, a
 * link, a script or a redirection.
 */
export const isDeadEnd = (html: string) => !/<(a|form|script)\b|\burl=/i.test(html)

/** The paths of the application's own files that a start page names. */
export function shellAssets(html: string, scope: URL): string[] {
  const paths = [...html.matchAll(/\s(?:src|href)\s*=\s*(?:"([^"]*)"|'([^']*)')/gi)]
    .map(([, double, single]) => double ?? single ?? '')
    .filter(value => !/[#?]/.test(value))
    .flatMap(value => resolve(value, scope))
    .filter(({ origin }) => origin === scope.origin)
    .map(({ pathname }) => pathname)
    .filter(path => path.startsWith(scope.pathname) && STATIC_FILE.test(path))
  return [...new Set(paths)]
}

function resolve(value: string, scope: URL): URL[] {
  try {
    return [new URL(value, scope)]
  } catch {
    return []
  }
}
