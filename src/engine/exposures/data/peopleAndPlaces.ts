import type { ExposureRecord } from '../exposureRecord'

/** Where the traveller was, and whom the traveller met, cared for or buried. */
export const PEOPLE_AND_PLACES: ExposureRecord[] = [
  {
    code: 'GEOGRAPHIC_OUTBREAK_EXPOSURE',
    label: 'Resident of or travel through an area with ongoing outbreak',
    description:
      'Lived in, stayed in or travelled through an area with an ongoing outbreak within the last 21 days. A stop on the way counts when the traveller left the airport, station or port.',
    category: 'travel_geographic',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: ['travel_from_outbreak_area', 'residence_in_outbreak_area'],
    priority_diseases: [
      'cholera',
      'ebola_virus_disease',
      'yellow_fever',
      'mpox',
      'meningococcal_meningitis',
      'dengue',
      'malaria_severe',
      'lassa_fever',
      'typhoid_fever',
    ],
    who_ihr_ref:
      'IHR (2005) Article 23; WHO AFRO IDSR 2021, epidemic-prone diseases; WHO Disease Outbreak News',
    requires_details: true,
    screening_questions: [
      'Which countries and towns were you in during the last 21 days, and on which dates?',
      'Is there an outbreak where you live or stayed, or did you hear of many people falling ill?',
      'Was anybody ill in the house, camp or hotel where you slept?',
      'Which way did you come, and did you leave the airport, station or port on the way?',
    ],
    who_info_modal: {
      definition:
        'An area has an outbreak when more people have a disease than is usual there, or when there is a single case of a disease that is always an emergency, such as Ebola disease.',
      clinical_signs:
        'Fever, bleeding, jaundice, rash, watery diarrhoea, a stiff neck or breathlessness that began within the incubation period after the stay.',
      differentiation:
        'The stay speaks only for diseases that circulate in that area: match its dates with their incubation periods. Most fevers after a stay in a malarious area are malaria, also during an outbreak of something else.',
      who_source: 'WHO Disease Outbreak News; WHO AFRO IDSR Technical Guidelines 2021',
    },
  },
  {
    code: 'CONTACT_PERSON_INFECTIOUS',
    label:
      'Direct or indirect contact with a person with a suspected or confirmed infectious disease — including physical, droplet, body-fluid, or sexual contact',
    description:
      'Touched, cared for, lived with, had sex with or sat within 2 metres of a person with a suspected or confirmed infectious disease, within the last 21 days. Their bedding, clothes and dishes count as well.',
    category: 'person_contact',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: [
      'close_contact_case',
      'contact_body_fluids',
      'affected_healthcare_facility_exposure',
      'contact_with_rash_case',
      'sexual_contact',
    ],
    priority_diseases: [
      'ebola_virus_disease',
      'marburg_virus_disease',
      'lassa_fever',
      'mpox',
      'cholera',
      'meningococcal_meningitis',
      'influenza_new_subtype_zoonotic',
      'measles',
      'zika',
      'hepatitis_b',
      'rubella',
    ],
    who_ihr_ref:
      'IHR (2005) Articles 23 and 30; WHO AFRO IDSR 2021, contact tracing; WHO emergency guideline on contact tracing for Ebola virus disease, 2015',
    requires_details: true,
    screening_questions: [
      'Who was ill, and which disease was suspected or confirmed?',
      'On which day were you last with this person?',
      'Did you touch or nurse the person, at home or in a health facility?',
      'Were you within 2 metres for 15 minutes or more, indoors or in a vehicle?',
      'Did their blood, vomit, stool, saliva or soiled bedding touch you?',
      'In private: did you have sex with a person who was ill or had just recovered?',
      'Did you wear gloves, a mask or other protection?',
    ],
    who_info_modal: {
      definition:
        'A contact is anybody to whom the infection could have passed: by touch, by droplets or shared air, through body fluids or sex, or from soiled things.',
      clinical_signs:
        'Fever, sore throat, cough, rash, vomiting, diarrhoea, jaundice or bleeding that began after the contact.',
      differentiation:
        'A contact without symptoms is not a case. Record the day of the last contact and follow the person up until the longest incubation period of the disease has passed: 21 days for Ebola and Marburg virus disease.',
      who_source:
        'WHO Implementation and management of contact tracing for Ebola virus disease, 2015',
    },
  },
  {
    code: 'CONTACT_RASH_CASE',
    label: 'Contact with person having unexplained rash or skin lesions',
    description:
      'Skin contact, sex or time face to face with a person who had an unexplained rash, blisters or sores, within the last 21 days. Their clothes, towels and bedding count as well.',
    category: 'person_contact',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: ['contact_with_rash_case', 'close_contact_case', 'sexual_contact'],
    priority_diseases: ['mpox', 'smallpox', 'measles', 'rubella', 'chickenpox'],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, measles and smallpox; WHO fact sheet on mpox',
    requires_details: true,
    screening_questions: [
      'What did the rash look like, and where on the body was it?',
      'When were you with the person, and was it skin to skin, sexual, or in the same room?',
      'Have you had measles or chickenpox, or a vaccine against measles, rubella, smallpox or mpox?',
    ],
    who_info_modal: {
      definition:
        'A rash is unexplained when no allergy, insect bite or known skin disease accounts for it. With fever it is infectious until shown otherwise.',
      clinical_signs:
        'Mpox: fever and swollen lymph nodes with firm, deep blisters. Measles: cough, runny nose and red eyes, then flat red spots. Chickenpox: itching blisters that come in crops.',
      rash_distribution:
        'Mpox: genitals, anus, mouth, face, palms and soles, or only where the skin was touched. Measles: from behind the ears down the body. Chickenpox: mostly the trunk. Smallpox: densest on face, arms and legs.',
      progression:
        'Mpox and smallpox turn from spots into blisters, pustules and scabs over 2 to 4 weeks. Chickenpox shows all stages side by side and dries within a week. The rash of measles fades after 5 to 6 days.',
      differentiation:
        'Swollen lymph nodes speak for mpox, cough and red eyes for measles, tender nodes behind the ears for rubella. Sores on the genitals alone can also be syphilis or herpes.',
      who_source: 'WHO fact sheets on mpox and measles; WHO AFRO IDSR Technical Guidelines 2021',
    },
  },
  {
    code: 'CONTACT_BODY_FLUIDS',
    label: 'Exposure to blood or body fluids of a symptomatic or deceased person',
    description:
      'Blood, vomit, stool, urine, saliva, sweat, breast milk or semen of a person who was ill or had died reached the skin, eyes, nose or mouth within the last 21 days. Needle injuries and soiled clothes, bedding or surfaces count as well.',
    category: 'person_contact',
    risk_level: 'VERY_HIGH',
    lookback_days: 21,
    engine_codes: [
      'contact_body_fluids',
      'close_contact_case',
      'funeral_or_burial_exposure',
      'healthcare_exposure',
    ],
    priority_diseases: [
      'ebola_virus_disease',
      'marburg_virus_disease',
      'lassa_fever',
      'cchf',
      'hepatitis_b',
      'hiv',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, acute haemorrhagic fevers; WHO infection prevention and control guideline for Ebola and Marburg disease, 2023',
    requires_details: true,
    screening_questions: [
      'Whose body fluid was it, and was the person ill, recovering or dead?',
      'Which fluid was it, and did it reach broken skin, eyes, nose or mouth?',
      'Were you injured by a needle or another sharp thing?',
      'What protection did you wear, and did you wash at once?',
    ],
    who_info_modal: {
      definition:
        'The viruses of Ebola, Marburg, Lassa and Crimean-Congo haemorrhagic fever pass through body fluids that touch broken skin, eyes, nose or mouth.',
      clinical_signs:
        'Within 2 to 21 days sudden fever, exhaustion, aching muscles, headache and sore throat, then vomiting, diarrhoea, rash and sometimes bleeding.',
      differentiation:
        'These fevers pass from people who are ill or have died and, in semen, from some who have recovered. Hepatitis B and HIV also pass from people who look well, and show only weeks to months later.',
      who_source:
        'WHO fact sheets on Ebola disease and Marburg virus disease; WHO infection prevention and control guideline for Ebola and Marburg disease, 2023',
    },
  },
  {
    code: 'CONTACT_DEAD_BODY',
    label: 'Contact with a dead body or participation in burial/funeral rites',
    description:
      'Touched, washed, dressed or carried a dead body, or took part in a burial or funeral, within the last 21 days. The clothes and belongings of the dead person count as well.',
    category: 'person_contact',
    risk_level: 'VERY_HIGH',
    lookback_days: 21,
    engine_codes: ['contact_dead_body', 'funeral_or_burial_exposure', 'contact_body_fluids'],
    priority_diseases: ['ebola_virus_disease', 'marburg_virus_disease', 'lassa_fever', 'cchf'],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, acute haemorrhagic fevers; WHO guide to safe and dignified burial, 2017',
    requires_details: true,
    screening_questions: [
      'Who died, on which day, and what was the cause?',
      'Did you touch, wash or dress the body, or handle its clothes and bedding?',
      'Did a trained team in protective clothing do the burial?',
      'Did anybody who attended fall ill afterwards?',
    ],
    who_info_modal: {
      definition:
        'The body of a person who died of Ebola or Marburg virus disease stays highly infectious. Washing and touching it at funerals has driven many outbreaks.',
      clinical_signs:
        'Sudden fever, exhaustion, headache and aching muscles within 21 days after the funeral, then vomiting and diarrhoea.',
      differentiation:
        'A death from an accident or a long-known illness, where there is no outbreak, carries little risk. Where there is one, take every unexplained death for a haemorrhagic fever.',
      who_source:
        'WHO How to conduct safe and dignified burial of a patient who has died from suspected or confirmed Ebola or Marburg virus disease, 2017',
    },
  },
  {
    code: 'HEALTHCARE_EXPOSURE',
    label: 'Presence in or exposure within a healthcare facility',
    description:
      'Worked in, was treated in or visited a hospital, a clinic or the house of a healer within the last 21 days, in whatever role.',
    category: 'healthcare',
    risk_level: 'MODERATE',
    lookback_days: 21,
    engine_codes: [
      'healthcare_exposure',
      'affected_healthcare_facility_exposure',
      'close_contact_case',
    ],
    priority_diseases: [
      'mers',
      'sars',
      'influenza_new_subtype_zoonotic',
      'ebola_virus_disease',
      'cholera',
      'tuberculosis',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, severe acute respiratory infections; WHO guidelines on core components of infection prevention and control, 2016',
    requires_details: true,
    screening_questions: [
      'Which facility was it, in which country, and on which dates?',
      'Were you there as a patient, a visitor or a member of staff?',
      'Did patients or several of the staff have fever, severe cough, bleeding or diarrhoea?',
      'Did you have an injection, an operation or a blood transfusion?',
    ],
  },
  {
    code: 'LABORATORY_EXPOSURE',
    label: 'Work in a laboratory handling potentially infectious biological material',
    description:
      'Handled samples, cultures or animals that may carry dangerous germs, or worked in the same room, within the last 21 days. A spill, a broken container or a needle injury counts even if nobody fell ill.',
    category: 'healthcare',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: ['laboratory_exposure', 'contact_body_fluids', 'healthcare_exposure'],
    priority_diseases: ['sars', 'anthrax_pulmonary', 'smallpox', 'tularemia', 'brucellosis'],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, anthrax and smallpox; WHO Laboratory biosafety manual, 4th edition, 2020',
    requires_details: true,
    screening_questions: [
      'Which germs does the laboratory handle?',
      'Was there a spill, a splash, a needle injury or torn protection, and on which day?',
      'Was it reported, and were you given preventive treatment or a vaccine?',
    ],
  },
]
