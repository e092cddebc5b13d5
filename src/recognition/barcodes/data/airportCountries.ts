/** The country of each airport from which travellers usually come, by its IATA code. */
const AIRPORTS_BY_COUNTRY = {
  QV: 'QVA QVI QVQ QVY KVN',
  QW: 'QWB',
  QU: 'QUS',
  QY: 'KVD KVY',
  ZA: 'JNB CPT DUR',
  ZW: 'HRE VFA BUQ',
  BW: 'GBE MUB',
  MZ: 'MPM',
  NA: 'WDH',
  TZ: 'DAR JRO ZNZ',
  KE: 'NBO MBA',
  BI: 'BJM',
  ET: 'ADD',
  EG: 'CAI',
  NG: 'LOS ABV',
  AO: 'LAD',
  CD: 'FIH FBM',
  JM: 'KIN',
  AE: 'DXB',
  QA: 'DOH',
  TR: 'IST',
  GB: 'LHR',
  FR: 'CDG',
  NL: 'AMS',
  DE: 'FRA',
  US: 'JFK ATL',
  CA: 'YYZ',
  CN: 'PEK PVG',
  TH: 'BKK',
}

/**
 * Turns the table round for lookup by airport: "JNB CPT DUR" under ZA becomes three entries that
 * lead to ZA. Codes must be parted by single spaces, and one listed under two countries would keep
 * the later.
 */
export const AIRPORT_COUNTRIES: ReadonlyMap<string, string> = new Map(
  Object.entries(AIRPORTS_BY_COUNTRY).flatMap(([country, airports]) =>
    airports.split(' ').map(airport => [airport, country] as const),
  ),
)
