/**
 * Holds, for each fact about a holder, the set of field names that stand for it. The strings given
 * for one fact are joined by a space before they are split, so a long list can run over several
 * lines, as for the given names and the id. No name stands in two of the sets.
 */
const keys = (...lines: string[]) => new Set(lines.join(' ').split(' '))

/** The names under which payloads give each fact: lower case, of letters, digits and "_". */
export const FIELD_ALIASES = {
  surname: keys('surname lastname last_name family_name familyname nom apelido fn sn'),
  given: keys(
    'givennames given_names firstname first_name given prenom prenoms nome gn othernames',
    'other_names',
  ),
  full: keys('name fullname full_name holder nom_complet nome_completo'),
  dob: keys('dob dateofbirth date_of_birth birthdate birth_date born naissance nascimento bday'),
  sex: keys('sex gender sexe sexo'),
  id: keys(
    'id idnumber id_number nin nid national_id documentnumber document_number docno passport',
    'passportnumber passport_number number no uin vid progres progres_id case individual_id',
  ),
  nat: keys('nationality nationalite nacionalidade country citizenship'),
  exp: keys('expiry expires expiry_date dateofexpiry valid_until validuntil'),
  phone: keys('phone tel telephone mobile msisdn'),
}
