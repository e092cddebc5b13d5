/*
 * Serves the practice documents as a single HTML page. The pictures are drawn anew for each
 * request and stand in the page as inline SVG, so it needs no further requests for them.
 */
import { Hono } from 'hono'
import { PRACTICE_DOCUMENTS } from './practiceDocuments'

/**
 * The route adds a slash at the end, which Hono tells apart from the path without it.
 */
export const DOCUMENTS_PATH = '/documents'

const STYLE = `
  body { margin: 0; padding: 24px; background: #1c2530; color: #fff; font: 16px system-ui;
    text-align: center }
  figure { display: grid; place-content: center; gap: 24px; min-height: 90vh; margin: 0 }
  svg { width: min(88vw, 760px); height: auto; max-height: 70vh; text-align: left }
  @media print { body { background: none; color: #000 } figure { break-inside: avoid } }`

/** One page with the practice documents, to show on a second screen or to print. */
export const documentSite = new Hono().get(`${DOCUMENTS_PATH}/`, async c => {
  // Drawn side by side, yet `Promise.all` keeps the order of the list; one drawing that fails
  // fails the page.
  const figures = await Promise.all(
    Object.values(PRACTICE_DOCUMENTS).map(
      async ({ title, draw }) =>
        `<figure>${await draw()}<figcaption>${title}</figcaption></figure>`,
    ),
  )
  return c.html(`<!doctype html><html lang="en"><meta charset="utf-8">
    <meta name="viewport" content="width=device-width"><title>Practice documents</title>
    <style>${STYLE}</style><h1>Practice documents</h1>
    <p>All of them are made up. Open this page on a second screen, or print it, and show one to the
    camera.</p>${figures.join('')}</html>`)
})
