import { phrases } from './phrases'

type Sex = 'M' | 'F' | 'X'

const meaning = (sex: Sex, words: string[]) => words.map(word => [word, sex] as const)

/** What a box of its own may say for a sex. */
export const SEX_WORDS: ReadonlyMap<string, Sex> = new Map([
  ...meaning(
    'M',
    phrases`
      M | MALE | MASCULIN | MASCULINO | HOMME | MANN | MANNLICH | UOMO | MAN | MEZCZYZNA |
      ERKEK | MWANAUME | LAKI-LAKI | LELAKI | NAM | МУЖ | МУЖСКОЙ | ЧОЛ | ΑΡΡΕΝ | זכר | ذكر |
      ወንድ | ชาย`,
  ),
  ...meaning(
    'F',
    phrases`
      F | FEMALE | FEMININ | FEMININO | FEMME | FRAU | WEIBLICH | DONNA | VROUW | KOBIETA |
      KADIN | MWANAMKE | PEREMPUAN | NU | ЖЕН | ЖЕНСКИЙ | ЖІН | ΘΗΛΥ | נקבה | أنثى | انثى | ሴት |
      หญิง`,
  ),
  ['X', 'X'],
])

/** What the first word behind a sex label may be; ME and KE are Swahili. */
export const PRINTED_SEX_WORDS: ReadonlyMap<string, Sex> = new Map([
  ...meaning('M', phrases`M | MALE | MASCULIN | MASCULINO | ME | MWANAUME | H | HOMME | MAN`),
  ...meaning(
    'F',
    phrases`F | FEMALE | FEMININ | FÉMININ | FEMININO | KE | MWANAMKE | FEMME | VROU`,
  ),
])
