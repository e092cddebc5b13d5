import { phrases } from './phrases'

/** The words that label each field on documents; one listed twice belongs to the earlier field. */
export const FIELD_LABELS: Record<string, string[]> = {
  surname: phrases`
    SURNAME | SURNAMES | FAMILY NAME | LAST NAME | NOM | APELIDO | APELIDOS | APELLIDO |
    APELLIDOS | JINA LA MWISHO | NACHNAME | FAMILIENNAME | COGNOME | ACHTERNAAM | NAZWISKO |
    SOYADI |
    PRIJMENI | PRIEZVISKO | EFTERNAMN | ETTERNAVN | EFTERNAVN | SUKUNIMI | NUME | PREZIME |
    PRIIMEK | VEZETEKNEV | NAMA KELUARGA | SOBRENOME | JINA LA UKOO | ЭФАМИЛИЯ | ФАМИЛИЯ |
    ПРІЗВИЩЕ | ΕΠΩΝΥΜΟ | שם משפחה | اللقب | اسم العائلة | الشهرة | ስም | የአባት ስም | นามสกุล`,
  givenNames: phrases`
    GIVEN NAME | GIVEN NAMES | FIRST NAME | FIRST NAMES | OTHER NAMES | FORENAME | FORENAMES |
    PRENOM | PRENOMS | NOME | NOMES | NOMBRE | NOMBRES | VORNAME | VORNAMEN | VOORNAMEN |
    IMIONA | IMIE | ADI | JMENO | MENO | FORNAMN | FORNAVN | ETUNIMET | PRENUME | IME | UTONEV |
    JINA LA KWANZA | MAJINA | ИМЯ | ИМЕНА | ІМ'Я | ΟΝΟΜΑ | שם פרטי | الاسم | الإسم | ชื่อ`,
  otherNames: phrases`MAJINA YA KATI | POSTNOM | POST-NOM`,
  fullName: phrases`
    NAME | NAMES | FULL NAME | NOMS | NOM COMPLET | NOME COMPLETO | NOMBRE COMPLETO | HOLDER | NAMA |
    NAMA LENGKAP | JINA | HO VA TEN | HO TEN | ФИО | ΟΝΟΜΑΤΕΠΩΝΥΜΟ | שם | الاسم الكامل |
    ሙሉ ስም | ชื่อ-สกุล`,
  sex: phrases`
    SEX | SEXE | SEXO | GENDER | GESCHLECHT | SESSO | GESLACHT | PLEC | CINSIYETI | CINSIYET |
    POHLAVI | KON | KJONN | SUKUPUOLI | SEXUL | SPOL | NEME | JENIS KELAMIN | JANTINA |
    KASARIAN | GIOI TINH | JINSIA | ПОЛ | СТАТЬ | ΦΥΛΟ | מין | الجنس | ጾታ | เพศ`,
  dateOfBirth: phrases`
    DATE OF BIRTH | BIRTH DATE | DOB | D.O.B | BORN | DATE DE NAISSANCE | NE LE | NEE LE |
    DATA DE NASCIMENTO | DATA NASCIMENTO | FECHA DE NACIMIENTO | GEBURTSDATUM | GEBOREN AM |
    DATA DI NASCITA | GEBOORTEDATUM | DATA URODZENIA | DOGUM TARIHI | DATUM NAROZENI |
    DATUM NARODENIA | FODELSEDATUM | FODSELSDATO | SYNTYMAAIKA | DATA NASTERII |
    DATUM RODENJA | DATUM ROJSTVA | SZULETESI IDO | TANGGAL LAHIR | TARIKH LAHIR | NGAY SINH |
    TAREHE YA KUZALIWA | ДАТА РОЖДЕНИЯ | ДАТА НАРОДЖЕННЯ | ΗΜΕΡΟΜΗΝΙΑ ΓΕΝΝΗΣΗΣ | תאריך לידה |
    تاريخ الولادة | تاريخ الميلاد | የትውልድ ቀን | วันเกิด`,
  dateOfExpiry: phrases`
    DATE OF EXPIRY | EXPIRY | EXPIRES | EXPIRY DATE | VALID UNTIL | VALID TO | VALIDO ATE |
    VALIDADE | EXPIRE LE | DATE D EXPIRATION | VALIDITE | VALIDO HASTA | VALIDEZ |
    FECHA DE CADUCIDAD | CADUCIDAD | VENCIMIENTO | GULTIG BIS | ABLAUFDATUM | SCADENZA |
    GELDIG TOT | TERMIN WAZNOSCI | GECERLILIK | SON GECERLILIK | PLATNOST DO | GILTIG TILL |
    GYLDIG TIL | VOIMASSA | VALABIL PANA LA | VRIJEDI DO | VELJA DO | BERLAKU HINGGA |
    TARIKH TAMAT | CO GIA TRI DEN | HALALI HADI | ДЕЙСТВИТЕЛЕН ДО | ДІЙСНИЙ ДО |
    ΗΜΕΡΟΜΗΝΙΑ ΛΗΞΗΣ | תוקף | تاريخ الانتهاء | صالح لغاية | የሚያበቃበት ቀን | วันหมดอายุ |
    VALID TILL | VALABLE JUSQU'AU | VALIDE JUSQU'AU`,
  dateOfIssue: phrases`
    DATE OF ISSUE | ISSUED | ISSUE DATE | DATE DE DELIVRANCE | DELIVRE LE | DELIVREE LE |
    DATA DE EMISSAO |
    FECHA DE EXPEDICION | AUSSTELLUNGSDATUM | DATA DI RILASCIO | DATUM VAN AFGIFTE |
    DATA WYDANIA | VERILIS TARIHI | TANGGAL DIKELUARKAN | ДАТА ВЫДАЧИ | ΗΜΕΡΟΜΗΝΙΑ ΕΚΔΟΣΗΣ |
    תאריך הוצאה | تاريخ الإصدار | የተሰጠበት ቀን | วันออกบัตร`,
  nationality: phrases`
    NATIONALITY | NATIONALITE | NACIONALIDADE | NACIONALIDAD | CITIZENSHIP |
    STAATSANGEHORIGKEIT | CITTADINANZA | NAZIONALITA | NATIONALITEIT | OBYWATELSTWO | UYRUGU |
    STATNI OBCANSTVI | MEDBORGARSKAP | STATSBORGERSKAP | KANSALAISUUS | CETATENIE |
    DRZAVLJANSTVO | KEWARGANEGARAAN | WARGANEGARA | QUOC TICH | URAIA | ГРАЖДАНСТВО |
    ГРОМАДЯНСТВО | ΙΘΑΓΕΝΕΙΑ | ΥΠΗΚΟΟΤΗΤΑ | אזרחות | الجنسية | ዜግነት | สัญชาติ`,
  documentNumber: phrases`
    DOCUMENT NO | DOCUMENT NUMBER | DOC NO | PERMIT NO | PERMIT NUMBER | LICENCE NO |
    LICENCE NUMBER | LICENSE NO | LICENSE NUMBER | PASS NO | PASS NUMBER | VOTER NO |
    VOTER NUMBER | REFUGEE NO | REFUGEE NUMBER | ID NO | ID NUMBER | IDENTITY NUMBER |
    IDENTITY NO | NATIONAL ID | NATIONAL ID NO | CARD NO | CARD NUMBER | NO | N° | Nº |
    NUMERO | NUMERO DE DOCUMENTO | NUMERO DU DOCUMENT | PASSPORT NO | PASSPORT NUMBER |
    PASSEPORT N° | PASAPORTE N° | PASSAPORTE N° | PASSNUMMER | REG NO | REGISTRATION NO |
    SERIAL NO | SERIAL NUMBER | PERSONAL NO | PERSONAL NUMBER | PERSONAL CODE | NIN | NRC NO |
    DNI | NIE | CEDULA | RUT | RUN | CURP | PESEL | BSN | NIK | KIMLIK NO | TC KIMLIK NO |
    OIB | EMSO | JMBG | CNP | CODICE FISCALE | PERSONNUMMER | HENKILOTUNNUS | FODSELSNUMMER |
    CPR | RODNE CISLO | NRIC | NIC | IIN | CNIC | AADHAAR | EPIC NO | PAN | NAMBA | НОМЕР |
    НОМЕР ДОКУМЕНТА | СЕРИЯ И НОМЕР | ΑΡΙΘΜΟΣ | ΑΡ. ΤΑΥΤΟΤΗΤΑΣ | מספר זהות | מס. דרכון | رقم |
    رقم الهوية | رقم جواز السفر | الرقم القومي | الرقم الوطني | ቁጥር | เลขประจำตัว | เลขที่`,
  placeOfBirth: phrases`
    PLACE OF BIRTH | LIEU DE NAISSANCE | LOCAL DE NASCIMENTO | LUGAR DE NACIMIENTO |
    GEBURTSORT | LUOGO DI NASCITA | GEBOORTEPLAATS | MIEJSCE URODZENIA | DOGUM YERI |
    TEMPAT LAHIR | NOI SINH | МЕСТО РОЖДЕНИЯ | ΤΟΠΟΣ ΓΕΝΝΗΣΗΣ | מקום לידה | مكان الولادة |
    محل الميلاد | የትውልድ ቦታ | สถานที่เกิด`,
  address: phrases`
    ADDRESS | ADRESSE | ENDERECO | MORADA | DOMICILIO | DIRECCION | ANSCHRIFT | INDIRIZZO |
    ADRES | ALAMAT | DIA CHI | ANWANI | АДРЕС | ΔΙΕΥΘΥΝΣΗ | כתובת | العنوان | አድራሻ | ที่อยู่`,
  issuingAuthority: phrases`
    AUTHORITY | ISSUING AUTHORITY | AUTORITE | AUTORIDADE | AUTORIDAD | BEHORDE | AUTORITA |
    AUTORITEIT | ORGAN WYDAJACY | VEREN MAKAM | ОРГАН ВЫДАЧИ | КЕМ ВЫДАН | ΑΡΧΗ ΕΚΔΟΣΗΣ |
    جهة الإصدار | สำนักงานที่ออกบัตร`,
  height: phrases`
    HEIGHT | TAILLE | ALTURA | ESTATURA | GROSSE | STATURA | LENGTE | WZROST | BOY | РОСТ |
    ΥΨΟΣ | الطول`,
  eyes: phrases`
    EYES | EYE COLOUR | EYE COLOR | COULEUR DES YEUX | COR DOS OLHOS | AUGENFARBE |
    COLORE OCCHI | KLEUR OGEN | GOZ RENGI | ЦВЕТ ГЛАЗ`,
  bloodGroup: phrases`
    BLOOD GROUP | BLOOD TYPE | GROUPE SANGUIN | GRUPO SANGUINEO | KAN GRUBU | GOLONGAN DARAH |
    ГРУППА КРОВИ | فصيلة الدم`,
  profession: phrases`
    PROFESSION | OCCUPATION | PROFESSAO | PROFESION | BERUF | PROFESSIONE | BEROEP | ZAWOD |
    MESLEK | PEKERJAAN | KAZI | ПРОФЕССИЯ | المهنة | อาชีพ`,
  maritalStatus: phrases`
    MARITAL STATUS | ETAT CIVIL | ESTADO CIVIL | FAMILIENSTAND | STATO CIVILE |
    STATUS PERKAWINAN | MEDENI HALI | СЕМЕЙНОЕ ПОЛОЖЕНИЕ | الحالة الاجتماعية`,
  religion: phrases`RELIGION | AGAMA | DIN | الديانة | ศาสนา`,
  fatherName: phrases`
    FATHER'S NAME | FATHER NAME | NOM DU PERE | NOME DO PAI | NOMBRE DEL PADRE | BABA ADI |
    ИМЯ ОТЦА | اسم الأب | የአባት ስም`,
  motherName: phrases`
    MOTHER'S NAME | MOTHER NAME | NOM DE LA MERE | NOME DA MAE | NOMBRE DE LA MADRE |
    ANNE ADI | ИМЯ МАТЕРИ | اسم الأم | የእናት ስም`,
  spouseName: phrases`
    SPOUSE | SPOUSE'S NAME | CONJOINT | CONJUGE | CONYUGE | ESI | اسم الزوج`,
  phone: phrases`
    PHONE | TEL | TELEPHONE | MOBILE | TELEFONE | TELEFONO | SIMU | ТЕЛЕФОН | الهاتف`,
  flight: phrases`FLIGHT | FLIGHT NO | VOL | VUELO | VOO | FLUG | VOLO | РЕЙС | الرحلة`,
  seat: phrases`SEAT | SIEGE | ASIENTO | ASSENTO | SITZ | POSTO | МЕСТО | المقعد`,
  visaType: phrases`
    VISA TYPE | TYPE OF VISA | TYPE DE VISA | TIPO DE VISA | TIPO DE VISTO | CATEGORY |
    CATEGORIE | VISA CLASS | CLASS | ENTRIES | NUMBER OF ENTRIES | DURATION OF STAY |
    DUREE DU SEJOUR | VALID FOR`,
  vaccine: phrases`
    VACCINE | VACCIN | VACINA | VACUNA | IMPFSTOFF | VACCINO | DOSE | BATCH | LOT |
    MANUFACTURER | FABRICANT`,
  employeeNumber: phrases`
    STAFF NO | STAFF NUMBER | STAFF ID | STAFF ID NO | EMPLOYEE NO | EMPLOYEE NUMBER |
    EMPLOYEE ID | EMP NO | EMP ID | EMP. NO | PAYROLL NO | PAYROLL NUMBER | PF NO | P/F NO |
    SERVICE NO | SERVICE NUMBER | FORCE NO | PERSONNEL NO | MATRICULE | NO MATRICULE |
    MATRICULA | NUMERO DE MATRICULE | NUMERO DE EMPREGADO | NUMERO DE EMPLEADO |
    PERSONALNUMMER | MITARBEITERNUMMER | NAMBA YA MTUMISHI | STUDENT NO | STUDENT NUMBER |
    STUDENT ID | MEMBER NO | MEMBERSHIP NO | BADGE NO`,
  organization: phrases`
    ORGANISATION | ORGANIZATION | COMPANY | EMPLOYER | INSTITUTION | AGENCY | MINISTRY |
    ENTREPRISE | SOCIETE | EMPRESA | INSTITUICAO | ORGANISME | FIRMA | TAASISI | SHIRIKA |
    WIZARA`,
  department: phrases`
    DEPARTMENT | DEPT | DIVISION | UNIT | SECTION | DIRECTORATE | SERVICE | DEPARTEMENT |
    DEPARTAMENTO | ABTEILUNG | IDARA | KITENGO`,
  jobTitle: phrases`
    DESIGNATION | POSITION | JOB TITLE | POST | RANK | GRADE | ROLE | FONCTION | POSTE |
    CARGO | FUNCAO | FUNKTION | CHEO | WADHIFA`,
}
