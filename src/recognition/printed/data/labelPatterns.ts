import { OTHER_PEOPLE } from './otherPeople'
import { phrases } from './phrases'

/** Around a label they ask for a body; what asks for a person is set apart before. */
const BODIES = '(?:CONTACT|HOST|CHIEF|EMPLOYER|COMPANY|SCHOOL|INSTITUTION)'
const OF_BODY = `(?:OF (?:THE )?${BODIES}|DE L.EMPLOYEUR)`

/** In English, French, Portuguese and Spanish. */
const PASSPORT = 'PASS?[EA]?PORTE?'
const OF_PASSPORT = ` D[EUO] ${PASSPORT}`
/** What has a number, but is no document of the holder's. */
const UNRELATED = [
  'PHONE|TEL|MOBILE|CELL|BOX|HOUSE|PLOT|FLAT|ROOM|VEHICLE|CHASSIS|STAFF|EMPLOYEE|ACCOUNT',
  'RECEIPT|INVOICE|BATCH|LOT|FLIGHT|TICKET|SEAT|GATE',
].join('|')

/** A blank stands for any white space or none. */
const blanksOptional = (source: string) => new RegExp(source.replaceAll(' ', '\\s*'), 'i')

/** How a label goes on that asks for somebody other than the holder. */
export const OF_OTHERS = blanksOptional(
  `^ (?:${OF_BODY}|(?:OF|D[UOA]|DE LA|DEL|DE L.) (?:THE )?(?:${OTHER_PEOPLE.join('|')}|PAI|MAE))`,
)

/**
 * Any of the holder's labels as a whole word. Where several fit at one place, the first listed is
 * the match, and the value begins behind that one.
 */
const labelPattern = (alternatives: string[]) =>
  blanksOptional(
    `(?<![A-Z0-9])(?<!${BODIES}['’]?S? )(?:${alternatives.join('|')})(?![A-Z0-9])(?! ${OF_BODY})`,
  )

/** The labels by which values are found in folded lines that have no place on the page. */
export const LABEL_PATTERNS = {
  surname: labelPattern(phrases`
      SURNAME | FAMILY NAME | (?<!POST-)NOM(?! COMPLET)(?! DE NAISSANCE) | APELIDOS? |
      JINA\s+LA\s+UKOO | JINA LA MWISHO | LAST NAME | APELLIDOS? | PRIMER APELLIDO |
      NACHNAME | FAMILIENNAME | NAME(?= / SURNAME) |
      COGNOME | ACHTERNAAM | GESLACHTSNAAM | NAZWISKO | SOYADI | PRIJMENI | PRIEZVISKO |
      EFTERNAMN | ETTERNAVN | EFTERNAVN | SUKUNIMI | NUME | PREZIME | PRIIMEK | VEZETEKNEV |
      CSALADI NEV | NAMA KELUARGA | APELYIDO | HO VA TEN | SOBRENOME`),
  given: labelPattern(phrases`
      GIVEN NAMES? | FIRST NAMES? | OTHER NAMES? | PRENOMS? | NOMES?(?! COMPLETO) |
      JINA LA KWANZA | MAJINA(?! YA KATI) | FORENAMES? | NOMBRES?(?! COMPLETO) |
      VORNAMEN? | VOORNAMEN? | IMIONA | IMIE |
      ADI | JMENO | MENO | FORNAMN | FORNAVN | ETUNIMET | PRENUME | IME | UTONEV | KERESZTNEV |
      UTONEVEK | PANGALAN`),
  /** In the Congo, between the surname and the given name. */
  postnom: labelPattern(['POST-?NOM']),
  names: labelPattern(phrases`
      NAMES? | NOMS | FULL NAME | NOM COMPLET | NOME COMPLETO | JINA | HOLDER(?! OF(?![A-Z])) | NAMA | NAMA LENGKAP |
      NOMBRE COMPLETO | HO TEN | TEN`),
  sex: labelPattern(phrases`
      SEX | SEXE | SEXO | JINSIA | GENDER | GESCHLECHT | SESSO | GESLACHT | PLEC | CINSIYETI? |
      POHLAVI | KON | KJONN | SUKUPUOLI | SEXUL | SPOL | NEME | NEM | JENIS KELAMIN | JANTINA |
      KASARIAN | GIOI TINH`),
  dob: labelPattern(phrases`
      DATE OF BIRTH | D\.?O\.?B\.? | BIRTH DATE | BORN | NE\(?E?\)? (?:A [^:\d]{2,30} )?LE | DATE DE NAISSANCE |
      DATA DE NASC(?:IMENTO)? | NASCID[OA](?: A)? EM | TAREHE YA KUZALIWA | KUZALIWA | FECHA DE NACIMIENTO |
      F\.? NACIMIENTO | GEBURTSDATUM | GEBOREN AM | GEB\.? | DATA DI NASCITA | GEBOORTEDATUM |
      DATA URODZENIA | DOGUM TARIHI | DATUM NAROZENI | DATUM NARODENIA | FODELSEDATUM |
      FODSELSDATO | SYNTYMAAIKA | DATA NASTERII | DATUM RODENJA | DATUM ROJSTVA |
      SZULETESI IDO | TANGGAL LAHIR | TEMPAT /? TGL LAHIR | TARIKH LAHIR |
      PETSA NG KAPANGANAKAN | NGAY SINH | DATA NASCIMENTO`),
  expiry: labelPattern(phrases`
      DATE OF EXPIRY | EXPIRY | EXPIRES? | VALID UNTIL | VALID TO | VALIDO ATE | VALIDADE |
      EXPIRE LE | DATE D.EXPIRATION | VALIDITE | HALALI HADI | INAISHA | VALIDO HASTA |
      VALIDEZ | FECHA DE CADUCIDAD | CADUCIDAD | VENCIMIENTO | GULTIG BIS | ABLAUFDATUM |
      SCADENZA | GELDIG TOT | TERMIN WAZNOSCI | SON GECERLILIK | GECERLILIK | PLATNOST DO |
      PLATNY DO | PLATI DO | GILTIG TILL | GYLDIG TIL | VOIMASSA | VALABIL PANA LA |
      VRIJEDI DO | VELJA DO | ERVENYES | BERLAKU HINGGA | BERLAKU | TARIKH TAMAT |
      PETSA NG PAGKAWALANG BISA | CO GIA TRI DEN | VALID TILL | VAL(?:IDE?|ABLE) JUSQU.AU |
      VALID FROM .{6,12} (?:TO|UNTIL) | VALABLE DU .{6,12} AU | VALIDITY |
      VALID(?= (?:[:\d]|$)) | 4B\.`),
  /** Of issue, registration or the first day of validity. */
  issue: labelPattern(phrases`
      DATE OF ISSUE | ISSUE DATE | DATE ISSUED | ISSUED? | DATE DE DELIVRANCE | DELIVREE? LE |
      DATE D.EMISSION | EMISE? LE | DATA DE EMISSAO | EMITIDO | DATE OF REGISTRATION |
      REGISTRATION DATE | REGISTERED | DATE D.ENREGISTREMENT | ENREGISTREE? LE |
      DATA DE REGISTO | VALID FROM | VALABLE (?:A PARTIR )?DU | VALIDO DE | IMETOLEWA |
      TAREHE YA KUTOLEWA | FECHA DE EXPEDICION | AUSSTELLUNGSDATUM | DATA DI RILASCIO |
      DATUM VAN AFGIFTE | 4A\.`),
  nationality: labelPattern(phrases`
      NATIONALITY | NATIONALITE | NACIONALIDADE | URAIA |
      (?<!(?:AND|DEPARTMENT OF) )CITIZENSHIP | NACIONALIDAD |
      STAATSANGEHORIGKEIT | CITTADINANZA | NAZIONALITA | NATIONALITEIT | OBYWATELSTWO | UYRUGU |
      STATNI OBCANSTVI | STATNA PRISLUSNOST | MEDBORGARSKAP | STATSBORGERSKAP | INDFODSRET |
      KANSALAISUUS | CETATENIE | DRZAVLJANSTVO | ALLAMPOLGARSAG | KEWARGANEGARAAN |
      WARGANEGARA | NASYONALIDAD | QUOC TICH`),
  idNo: labelPattern(phrases`
      ID NO | ID NUMBER | ID # | NATIONAL ID(?: NO| NUMBER)? |
      (?:DOCUMENT|DOC|PERMIT|LICEN[CS]E|PASS|VOTER|REFUGEE) (?:NO|NUMBER) |
      (?<!${PASSPORT} )N[°º](?!${OF_PASSPORT}) | NUMERO(?!${OF_PASSPORT}) | NUMERO DE DOCUMENTO | NAMBA | NIN | NRC NO | CARD NO | REG NO | REGISTRATION NO |
      SERIAL NO | SERIAL NUMBER | IDENTITY NO | IDENTITY NUMBER | PERSONAL NO |
      PERSONAL NUMBER | PERSONAL CODE | PIN | DNI | NIE | NUM\.? SOPORTE | DOCUMENTO | CEDULA |
      C\.?C\.? | RUT | RUN | CURP | PESEL | BSN | PERSOONSNUMMER | NIK | T\.?C\.? KIMLIK NO |
      KIMLIK NO | OIB | EMSO | JMBG | CNP | NIR | CODICE FISCALE | PERSONNUMMER |
      HENKILOTUNNUS | FODSELSNUMMER | CPR | RODNE CISLO | PSN | PCN | NRIC | NIC | IIN | CNIC |
      AADHAAR | EPIC | PAN | AHV | AVS | NINO | NIF | NUMER PESEL | SZEMELYI AZONOSITO |
      ISIKUKOOD | ASMENS KODAS | PERSONAS KODS | KENNITALA | SO CCCD | SO | NO\. | MYKAD | KTP |
      CIVIL ID | IQAMA | EMIRATES ID`),
  /** Whatever else numbers the page itself, such as CASE NUMBER. */
  ownNo: labelPattern([
    `(?<!(?::|${UNRELATED}|${PASSPORT})\\.? )(?:NO|NUMBER)(?! OF )(?!${OF_PASSPORT})`,
  ]),
  passportNo: labelPattern(phrases`
      PASSPORT NO | PASSPORT NUMBER | PASSPORT N[°º] | PASSEPORT N[°º]? | N[°º] DU PASSEPORT |
      PASSAPORTE N[°º]? | HATI YA KUSAFIRIA | PASAPORTE N[°º]? | PASSNUMMER |
      PASSAPORTO N[°º]? | PASPOORTNUMMER | NUMER PASZPORTU | PASAPORT NO | ${PASSPORT}(?= :)`),
}

export const NUMBER_LABELS = [LABEL_PATTERNS.idNo, LABEL_PATTERNS.ownNo, LABEL_PATTERNS.passportNo]
