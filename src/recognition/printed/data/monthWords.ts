const WORDS_BY_MONTH = [
  'JAN JANV JANUARI ENE GEN OCA STY',
  'FEB FEV FÉV FEVR FEVE FEBRUARI SUB LUT',
  'MAR MARS MACHI MRT MAART',
  'APR AVR ABR APRILI NIS KWI',
  'MAY MAI MAIO MEI MAG MAJ',
  'JUN JUIN JUNI GIU HAZ CZE',
  'JUL JUIL JULAI LUG TEM LIP',
  'AUG AOU AOÛ AOUT AGO AGOSTI AGS AGU SIE',
  'SEP SEPT SET SEPTEMBA EYL WRZ',
  'OCT OCTO OUT OKTOBA OTT OKT EKI PAZ',
  'NOV NOVEMBA KAS LIS',
  'DEC DÉC DEZ DESEMBA DIC DES ARA GRU',
]

/** Month names and their short forms, as documents print them, with the month's number. */
export const MONTH_WORDS: ReadonlyMap<string, number> = new Map(
  WORDS_BY_MONTH.flatMap((words, index) => words.split(' ').map(word => [word, index + 1])),
)
