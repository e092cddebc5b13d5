import { collapseBlanks, foldUpper } from '../textMatching'

/** Reads entries of the form letter=spelling. */
const spellings = (entries: string) =>
  new Map(entries.split(/\s+/).map(entry => [entry.charAt(0), entry.slice(2)]))

const CYRILLIC_TO_LATIN = spellings(`А=A Б=B В=V Г=G Ґ=G Д=D Е=E Ё=E Є=IE Ж=ZH З=Z И=I І=I Ї=I
  Й=I К=K Л=L М=M Н=N О=O П=P Р=R С=S Т=T У=U Ў=U Ф=F Х=KH Ц=TS Ч=CH Ш=SH Щ=SHCH Ъ=IE Ы=Y Ь= Э=E
  Ю=IU Я=IA`)

const GREEK_TO_LATIN = spellings(`Α=A Β=V Γ=G Δ=D Ε=E Ζ=Z Η=I Θ=TH Ι=I Κ=K Λ=L Μ=M Ν=N Ξ=X Ο=O
  Π=P Ρ=R Σ=S Τ=T Υ=Y Φ=F Χ=CH Ψ=PS Ω=O`)

/** A Greek or Cyrillic text in Latin capitals; null for a text of any other script. */
export function transliterateToLatin(text: string): string | null {
  if (!/[\u0370-\u04ff]/.test(text)) return null
  const letters = Array.from(
    foldUpper(text),
    letter => CYRILLIC_TO_LATIN.get(letter) ?? GREEK_TO_LATIN.get(letter) ?? letter,
  )
  return collapseBlanks(letters.join(''))
}
