/** Airline designators by the three digits with which their tickets and bag tags are numbered. */
export const TICKET_PREFIX_AIRLINES = new Map([
  ['071', 'ET'],
  ['706', 'KQ'],
  ['176', 'EK'],
  ['157', 'QR'],
  ['235', 'TK'],
  ['074', 'KL'],
  ['057', 'AF'],
  ['125', 'BA'],
  ['083', 'SA'],
  ['220', 'LH'],
  ['077', 'MS'],
  ['001', 'AA'],
  ['006', 'DL'],
  ['016', 'UA'],
  ['607', 'EY'],
  ['065', 'SV'],
])
