/**
 * Holds the made-up names, addresses and occupations that practice travellers are given. Names are
 * grouped by tradition, so that given name, family name and nationality fit together. `names`
 * splits a text at any run of white space, which lets a list run over several indented lines; the
 * trim keeps empty names out at its ends, and a name with a space inside would fall into two.
 */
const names = (list: string) => list.trim().split(/\s+/)

/** Given names and family names that go together, and the nationalities of those who bear them. */
export interface NamingTradition {
  /**
   * A code may stand more than once, which makes it likelier in an even pick.
   */
  nationalities: string[]
  FEMALE: string[]
  MALE: string[]
  families: string[]
}

/**
 * `QV` fills five of the eight places, so an even pick gives it 62.5 percent of the time.
 */
export const AT_HOME: NamingTradition = {
  nationalities: ['QV', 'QV', 'QV', 'QV', 'QV', 'QY', 'ZW', 'MZ'],
  FEMALE: names(`Agnes Bwalya Chipo Dorcas Eunice Faith Gladys Hope Joyce Kasonde Loveness Mercy
    Mutinta Natasha Patience Precious Rabecca Thandiwe Towela Violet`),
  MALE: names(`Aaron Boyd Chisomo Collins Davies Elias Enock Gift Humphrey Isaac Kelvin Lackson
    Mapalo Mwansa Nathan Obed Rodgers Stanley Tapiwa Wisdom`),
  families: names(`Chibwe Chikonde Chilufya Chisanga Daka Hachipuka Kabwe Kalaba Kangwa Kaonga
    Lubinda Malama Mbewe Miti Mubita Mulenga Munsaka Mwape Ngoma Nyirenda Sichone Sikazwe Simukoko
    Siwale Tonga Yambayamba Zimba`),
}

export const FRENCH_SPEAKING: NamingTradition = {
  nationalities: ['CD'],
  FEMALE: names(
    'Chantal Clarisse Divine Espérance Francine Mireille Nadine Odette Solange Thérèse',
  ),
  MALE: names('Alain Blaise Célestin Didier Fiston Gaston Héritier Junior Pascal Trésor'),
  families: names(
    'Banza Ilunga Kabamba Kalenga Kasongo Kyungu Lenge Mukendi Mwamba Ngoy Numbi Yav',
  ),
}

export const EAST_AFRICAN: NamingTradition = {
  nationalities: ['TZ', 'TZ', 'TZ', 'KE'],
  FEMALE: names('Asha Fatuma Halima Happiness Neema Rehema Saida Upendo Witness Zawadi'),
  MALE: names('Abdallah Baraka Emmanuel Hamisi Juma Kassim Musa Omari Rashidi Selemani'),
  families: names(
    'Kimaro Lyimo Massawe Mbwambo Mollel Mrema Msigwa Mushi Mwakyusa Ngowi Sanga Swai',
  ),
}

export const OVERSEAS: NamingTradition = {
  nationalities: ['GB', 'GB', 'US', 'ZA', 'ZA', 'IE', 'CA'],
  FEMALE: names('Alison Bridget Caroline Eleanor Fiona Hannah Imogen Louise Megan Priya'),
  MALE: names('Adrian Callum Duncan Gareth Ian Lewis Martin Neil Owen Rohan'),
  families: names('Ashworth Brandreth Calloway Fenwick Hartnell Lockyer Naidoo Pendleton Thorley'),
}

/**
 * Written as a plain array because the entries contain spaces, at which `names` would split them.
 */
export const ADDRESSES = [
  'Plot 14, Market Road',
  'House 7, Mission Close',
  'Riverside Lodge',
  'Truck park, Depot Road',
  'Flat 3, Station Street',
  'Acacia Guest House',
  'Teachers’ compound, School Lane',
]

/**
 * `identityOf` picks one for each case, and `pick` throws on an empty list, so keep at least one.
 */
export const OCCUPATIONS = ['Trader', 'Driver', 'Farmer', 'Teacher', 'Miner', 'Student', 'Tailor']
