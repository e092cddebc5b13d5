// @vitest-environment node
import { expect, it } from 'vitest'
import { foldForMatching } from '../textMatching'
import { ID_CARD_HEADERS } from './data/idCardHeaders'
import { phrases } from './data/phrases'
import { detectIssuer } from './detectIssuer'
import { printedPage } from './printedPage'

/** One header as each state prints it, in the order of the table. */
const PRINTED_HEADERS = phrases`
  Republik Österreich Personalausweis | Bundesrepublik Deutschland | Confédération suisse |
  Fürstentum Liechtenstein | België Belgique Belgien | Koninkrijk der Nederlanden |
  Grand-Duché de Luxembourg | République française | Principauté de Monaco | Reino de España |
  Principat d’Andorra | República Portuguesa | Repubblica Italiana | Repubblica di San Marino |
  Repubblika ta' Malta | Éire Ireland | United Kingdom of Great Britain and Northern Ireland |
  Rzeczpospolita Polska | Česká republika | Slovenská republika | Magyarország | România |
  Republica Moldova | Република България | Ελληνική Δημοκρατία | Κυπριακή Δημοκρατία |
  Republika Hrvatska | Republika Slovenija | Република Србија | Bosna i Hercegovina | Crna Gora |
  Република Северна Македонија | Republika e Shqipërisë | Republika e Kosovës | Eesti Vabariik |
  Latvijas Republika | Lietuvos Respublika | Suomi Finland | Sverige | Norge Noreg | Danmark |
  Lydveldid Ísland | Türkiye Cumhuriyeti | Україна | Рэспубліка Беларусь | Российская Федерация |
  Ministry of Justice of Georgia | Հայաստանի Հանրապետություն | Azərbaycan Respublikası |
  Қазақстан Республикасы | O‘zbekiston Respublikasi | Кыргыз Республикасы | Ҷумҳурии Тоҷикистон |
  Türkmenistan | Монгол Улс | United States of America | Canada | Estados Unidos Mexicanos |
  República de Guatemala | República de Honduras | República de El Salvador |
  República de Nicaragua | República de Costa Rica | República de Panamá | República de Cuba |
  República Dominicana | République d'Haïti | Government of Jamaica | República de Colombia |
  República Bolivariana de Venezuela | República del Ecuador | República del Perú |
  Estado Plurinacional de Bolivia | República de Chile | República Argentina |
  República Oriental del Uruguay | República del Paraguay | República Federativa do Brasil |
  Government of India | Islamic Republic of Pakistan | People's Republic of Bangladesh |
  Democratic Socialist Republic of Sri Lanka | Government of Nepal |
  Islamic Republic of Afghanistan | Kingdom of Bhutan | Republic of Maldives |
  People's Republic of China | Hong Kong Permanent Identity Card |
  Região Administrativa Especial de Macau | Republic of China | 日本国 |
  Democratic People's Republic of Korea | Republic of Korea | Cộng hòa xã hội chủ nghĩa Việt Nam |
  Thai National ID Card | Kingdom of Cambodia | Lao People's Democratic Republic |
  Republic of the Union of Myanmar | Kad Pengenalan Malaysia | Republic of Singapore |
  Negara Brunei Darussalam | Republik Indonesia | República Democrática de Timor-Leste |
  Republika ng Pilipinas | Commonwealth of Australia | New Zealand |
  Independent State of Papua New Guinea | Republic of Fiji | State of Israel |
  Palestinian Authority | Kingdom of Saudi Arabia | United Arab Emirates | State of Qatar |
  State of Kuwait | Kingdom of Bahrain | Sultanate of Oman | Republic of Yemen |
  The Hashemite Kingdom of Jordan | République libanaise | Syrian Arab Republic |
  Republic of Iraq | Islamic Republic of Iran | جمهورية مصر العربية | Royaume du Maroc |
  République algérienne démocratique et populaire | République tunisienne | State of Libya |
  Federal Republic of Nigeria | Republic of Ghana | République du Sénégal |
  République de Côte d’Ivoire | République du Cameroun | République gabonaise |
  République du Congo | République du Tchad | République centrafricaine | République du Mali |
  République du Niger | Burkina Faso | République du Bénin | République togolaise |
  République de Guinée | Republic of Sierra Leone | Republic of Liberia | Republic of The Gambia |
  República da Guiné-Bissau République de Guinée-Bissau | República de Cabo Verde |
  République islamique de Mauritanie |
  República de Guinea Ecuatorial République de Guinée équatoriale`

// The comparison goes by position, so a new row in the table needs its printed header at the same
// place in the list above. Each header goes through printedPage as a page of one line, which also
// shows that none of the African headers, some of which are tried first, claims it for another
// state.
it('finds each state of the world table by its own header', () => {
  const found = PRINTED_HEADERS.map(header => printedPage([header]).issuer?.label)
  // The fixed count catches a row dropped from both lists, which the comparison below would let
  // pass.
  expect(found).toHaveLength(149)
  expect(found).toEqual(ID_CARD_HEADERS.map(({ label }) => label))
})

// Spreading '123456' puts six lines of one character above the name, so France stands on the
// seventh line: too low for a bare name, while the full République française still counts there.
// The two also give different labels, France document and France CNI. South and Sudan on separate
// lines are read as one name.
it.each([
  [['France'], 'France document'],
  [['South', 'Sudan'], 'South Sudan document'],
  [[...'123456', 'France'], undefined],
  [[...'123456', 'République française'], 'France CNI'],
  [['Kenya', 'Niger', 'Jordan', 'Georgia'], undefined],
])('takes a bare name only near the top, and no ambiguous one: %j', (lines, label) => {
  // Calls detectIssuer directly, without the African tables and the cut at the holder's first
  // label that printedPage adds; the lines are folded here because printedPage hands them over
  // folded.
  expect(detectIssuer(lines.map(foldForMatching))?.label).toBe(label)
})

// A title shared by many states decides only when no state is named: Carte nationale d’identité
// alone gives BDI, but FRA below REPUBLIQUE FRANCAISE. The search stops at the holder's first
// label, so TANZANIA as a birthplace does not count, nor does REPUBLIC OF KENYA below the numbered
// surname 1. KENYATTA. Other rows guard against chance matches: MUNIRA contains NIRA, 3RD CONGO
// resembles R.D. CONGO, and SUDAN is followed by SOUTH on the next line without being South Sudan.
it.each([
  [['REPUBLIC OF SOUTH SUDAN'], 'SSD'],
  [['Republica de Mocambique'], 'MOZ'],
  [['REPUBLICOFKENYA'], 'KEN'],
  [['REPUBLIQUE FRANCAISE', "CARTE NATIONALE D'IDENTITE"], 'FRA'],
  [['Carte nationale d’identité'], 'BDI'],
  [['REPÚBLICA DE ANGOLA', 'BILHETE DE IDENTIDADE'], 'AGO'],
  [['NIRA SOMALIA'], 'SOM'],
  [['N.I.R.A.'], 'QWB'],
  [['NATIONAL REGISTRATION CARD'], 'QVK'],
  [['DEMOCRATIC REPUBLIC OF THE CONGO'], 'COD'],
  [['DEMOCRATIC REPUBLIC', 'OF THE CONGO'], 'COD'],
  [['R.D. CONGO', "CARTE D'IDENTITE"], 'COD'],
  [['REPÚBLICA DEMOCRÁTICA DO CONGO'], 'COD'],
  [['DRC'], 'COD'],
  [['REPUBLIQUE DU CONGO', '3RD CONGO AVENUE'], 'COG'],
  [['REPUBLIC OF THE SUDAN', 'SOUTH KORDOFAN STATE'], 'SDN'],
  [['SOUDAN DU SUD'], 'SSD'],
  [['SUDAN (SOUTH)'], 'SSD'],
  [['REPUBLIC OF GUINEA (BISSAU)'], 'GNB'],
  [['AVENIDA UNIVERSAL', 'MUNIRA'], undefined],
  [['NATIONAL REGISTRATION CARD', 'Place of birth: TUNDUMA, TANZANIA'], 'QVK'],
  [['DRIVING LICENCE', '1. KENYATTA', 'REPUBLIC OF KENYA'], undefined],
])('tells the issuer of %j', (lines, a3) => {
  // A page without an issuer holds null, which the optional chain turns into the undefined of the
  // table.
  expect(printedPage(lines).issuer?.a3).toBe(a3)
})

// Mentions of another document's number are removed before titles are sought, so RESIDENCE PERMIT
// wins over PASSPORT NO. When no title is left, the whole text is searched again, and a lone
// PASSPORT NO line still means a passport. VISITOR PASS blocks that second search because it is a
// title of its own, which gives other; BOARDING PASS is exempt from that rule, so its page ends up
// as passport. VISAGE and PASSIONATE show that a title inside a longer word does not count.
it.each([
  [['PASSPORT', 'Yellow fever'], 'health_certificate'],
  [['NATIONAL REGISTRATION CARD'], 'national_id'],
  [['RATION CARD'], 'refugee_document'],
  [['BRASILEIRA', 'NTSAKO', 'PASSIONATE', 'VISAGE'], undefined],
  [["Driver's license"], 'driving_licence'],
  [['Führerschein'], 'driving_licence'],
  [['Laissez - passer'], 'travel_document'],
  [['Titre de séjour'], 'residence_permit'],
  [['VISA'], 'visa'],
  [['PASSPORT NO: G0482716'], 'passport'],
  [['RESIDENCE PERMIT', 'PASSPORT NO: G0482716'], 'residence_permit'],
  [['EMPLOYMENT PERMIT', 'N° du passeport: G0482716'], 'residence_permit'],
  [['VISITOR PASS', 'Passport: G0482716'], 'other'],
  [['BOARDING PASS', 'Passport No: G0482716'], 'passport'],
])('tells the kind of %j', (lines, category) => {
  // Only the category is compared, so a row holds whichever of the pattern tables supplied the
  // kind.
  expect(printedPage(lines).kind?.category).toBe(category)
})
