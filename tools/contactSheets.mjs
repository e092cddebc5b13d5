// `node tools/contactSheets.mjs [screen …] [language …] [size …]`: screens and their tabs side by
// side, with practice data, to be judged by eye. All of a kind, unless some are named:
// `node tools/contactSheets.mjs home 'war room' fr small`.
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { imageOf, openPracticeSite } from './practiceSite.mjs'
import { projectDir } from './setup.mjs'

const SHEETS_DIR = join(projectDir, 'contact-sheets')
const LANGUAGES = [{ name: 'en' }, { name: 'fr' }, { name: 'pt' }]
const SIZES = [
  { name: 'phone', width: 390, height: 844, columns: 5, rows: 2 },
  { name: 'small', width: 360, height: 640, columns: 5, rows: 2 },
  { name: 'wide', width: 1280, height: 800, columns: 2, rows: 3 },
]
const GAP_PX = 16

/** @typedef {{ caption: string, picture: Buffer }} Shot */

const site = await openPracticeSite()
const words = process.argv.slice(2)
const names = [...site.screens, ...LANGUAGES, ...SIZES].map(({ name }) => name)
if (words.some(word => !names.includes(word))) {
  console.error(`Choose among: ${names.join(', ')}`)
  await site.close()
  process.exit(1)
}

/**
 * @template {{ name: string }} T
 * @param {T[]} all
 */
function chosen(all) {
  const named = all.filter(({ name }) => words.includes(name))
  return named.length ? named : all
}

/**
 * @param {string} lang
 * @param {{ width: number, height: number }} viewport
 */
async function photograph(lang, { width, height }) {
  /** @type {Shot[]} */
  const shots = []
  /** @type {Map<string, Awaited<ReturnType<typeof site.phoneOf>>>} */
  const phones = new Map()
  const options = { lang, locale: lang, viewport: { width, height } }
  for (const { name, username, address } of chosen(site.screens)) {
    const phone = phones.get(username) ?? (await site.phoneOf(username, options))
    phones.set(username, phone)
    for await (const view of phone.views(address)) {
      const picture = await phone.page.screenshot()
      shots.push({ caption: view > 1 ? `${name} ${view}` : name, picture })
    }
  }
  for (const { page } of phones.values()) await page.close()
  return shots
}

/**
 * @param {Shot[]} shots
 * @param {(typeof SIZES)[number]} size
 * @param {string} path
 */
async function writeSheet(shots, { width, columns }, path) {
  const sheetWidth = Math.min(columns, shots.length) * (width + GAP_PX) + GAP_PX
  const page = await site.browser.newPage({ viewport: { width: sheetWidth, height: 1 } })
  await page.setContent(`
    <style>
      body { display: flex; flex-wrap: wrap; gap: ${GAP_PX}px; margin: ${GAP_PX}px; background: #c9d3db }
      div { display: grid; gap: 4px; font: 16px sans-serif }
    </style>
    ${shots.map(({ caption, picture }) => `<div>${caption}${imageOf(picture)}</div>`).join('')}`)
  await page.screenshot({ path, fullPage: true })
  await page.close()
  console.log(path)
}

rmSync(SHEETS_DIR, { recursive: true, force: true })
mkdirSync(SHEETS_DIR)
for (const { name: lang } of chosen(LANGUAGES)) {
  await Promise.all(
    chosen(SIZES).map(async size => {
      const shots = await photograph(lang, size)
      for (let sheet = 1; shots.length; sheet += 1) {
        const path = join(SHEETS_DIR, `${size.name}-${lang}-${sheet}.png`)
        await writeSheet(shots.splice(0, size.columns * size.rows), size, path)
      }
    }),
  )
}
await site.close()
