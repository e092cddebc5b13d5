import type { ExposureRecord } from '../exposureRecord'

/** Insect and tick bites, work with animal products, crowds, and missing vaccinations. */
export const BITES_WORK_AND_CROWDS: ExposureRecord[] = [
  {
    code: 'VECTOR_MOSQUITO',
    label: 'Exposure to mosquito bites in tropical/endemic area (no adequate prevention)',
    description:
      'Bitten by mosquitoes, or slept without a treated net and went without repellent, in a tropical or endemic area within the last 21 days. Bites by day count as much as those by night.',
    category: 'vector',
    risk_level: 'MODERATE',
    lookback_days: 21,
    engine_codes: ['mosquito_exposure'],
    priority_diseases: [
      'malaria_uncomplicated',
      'malaria_severe',
      'dengue',
      'chikungunya',
      'zika',
      'yellow_fever',
      'west_nile_fever',
      'japanese_encephalitis',
    ],
    who_ihr_ref:
      'IHR (2005) Annexes 5 and 7; WHO AFRO IDSR 2021, malaria, dengue and yellow fever; WHO guidelines for malaria',
    requires_details: false,
    screening_questions: [
      'Where did you stay, and did you sleep under a treated net?',
      'Did you take tablets against malaria, every dose, and also after the journey?',
      'Were there people with malaria, dengue or yellow fever where you stayed?',
    ],
  },
  {
    code: 'VECTOR_TICK',
    label: 'Tick bite or presence in tick-endemic habitat (bush, forest, grassland)',
    description:
      'Found a tick on the body or clothes, or walked, camped or herded animals in bush, forest or grassland, within the last 14 days. Ticks crushed with bare fingers count as well.',
    category: 'vector',
    risk_level: 'MODERATE',
    lookback_days: 14,
    engine_codes: ['tick_bite', 'flea_or_rodent_exposure'],
    priority_diseases: ['cchf', 'rickettsia_scrub_typhus', 'tularemia', 'lyme_disease'],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, acute haemorrhagic fevers; WHO fact sheet on Crimean-Congo haemorrhagic fever',
    requires_details: true,
    screening_questions: [
      'Did you find a tick on you, and on which day?',
      'Did you pull it off or crush it with bare fingers?',
      'Were you in bush, forest or grassland, or with livestock that carries ticks?',
      'Is there a rash or a black scab where it sat?',
    ],
  },
  {
    code: 'VECTOR_FLEA',
    label: 'Flea bites or contact with flea-infested animals or environments',
    description:
      'Bitten by fleas, or slept or worked where animals, bedding or floors are full of them, within the last 7 days. Rats that die in the houses are a warning sign of plague.',
    category: 'vector',
    risk_level: 'MODERATE',
    lookback_days: 7,
    engine_codes: ['flea_or_rodent_exposure', 'rodent_exposure'],
    priority_diseases: ['pneumonic_plague', 'bubonic_plague', 'rickettsia_scrub_typhus'],
    who_ihr_ref: 'IHR (2005) Annex 2; WHO AFRO IDSR 2021, plague; WHO fact sheet on plague',
    requires_details: true,
    screening_questions: [
      'Where were you bitten by fleas, and on which day?',
      'Did rats die in or near the house?',
      'Does anybody there have fever with a painful lump, or cough up blood?',
    ],
  },
  {
    code: 'ABATTOIR_FARM_WORK',
    label: 'Work in abattoir, slaughterhouse, tannery, or processing of animal products',
    description:
      'Worked with live or slaughtered animals, hides, wool, bones or raw meat within the last 21 days, for pay or at home.',
    category: 'occupational',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: ['livestock_raw_dairy_abattoir', 'contact_body_fluids', 'tick_bite'],
    priority_diseases: [
      'anthrax_cutaneous',
      'brucellosis',
      'cchf',
      'rift_valley_fever',
      'leptospirosis',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, anthrax, human brucellosis and Rift Valley fever; WHO Anthrax in humans and animals, 2008',
    requires_details: true,
    screening_questions: [
      'What is your work, and which animals or products do you handle?',
      'Were animals ill or dead on arrival, or did they lose their young?',
      'Do you wear gloves, boots and eye protection, and did you cut yourself?',
    ],
  },
  {
    code: 'MASS_GATHERING_PILGRIMAGE',
    label: 'Attendance at a mass gathering or religious pilgrimage',
    description:
      'Took part in a pilgrimage, festival, sports event, rally or another large crowd within the last 21 days. Shared tents, dormitories and buses count as well.',
    category: 'community',
    risk_level: 'MODERATE',
    lookback_days: 21,
    engine_codes: [
      'crowded_closed_setting',
      'mass_gathering_hajj_umrah',
      'close_contact_case',
      'camel_exposure_or_mideast_healthcare',
    ],
    priority_diseases: [
      'measles',
      'meningococcal_meningitis',
      'influenza_seasonal',
      'influenza_new_subtype_zoonotic',
      'cholera',
      'mers',
    ],
    who_ihr_ref:
      'IHR (2005) Article 31 and Annex 6; WHO AFRO IDSR 2021, bacterial meningitis and measles; WHO Public health for mass gatherings, 2015',
    requires_details: true,
    screening_questions: [
      'Which event was it, in which town, and on which dates?',
      'Did you sleep in a tent, a dormitory or a shared room?',
      'Were people around you coughing, or ill with fever, rash or diarrhoea?',
      'Were you vaccinated against meningitis, and can you show the certificate?',
      'Did you visit camels, drink their milk or eat their meat?',
      'Were you treated in, or did you visit, a hospital there?',
      'Who travelled with you, and is anybody in the group ill?',
    ],
    who_info_modal: {
      definition:
        'A mass gathering brings so many people together that it strains the health services of the place. Germs spread in the crowd and travel home with it to many countries.',
      clinical_signs:
        'Fever with a stiff neck or purple spots: meningitis, minutes matter. Cough with breathlessness: influenza, COVID-19 or MERS. Fever with rash: measles. Watery diarrhoea: cholera.',
      differentiation:
        'Most coughs after a pilgrimage are common colds. Breathlessness, a stay in a hospital of the Arabian Peninsula or contact with camels within 14 days calls for a MERS test.',
      who_source: 'WHO Public health for mass gatherings: key considerations, 2015',
    },
  },
  {
    code: 'UNVACCINATED',
    label: 'Not vaccinated, or no vaccination record to show',
    description:
      'Answer Yes when the traveller is not vaccinated or cannot show a vaccination record. Answer No when the record shows the vaccines that the journeys of the last 12 months asked for.',
    category: 'vaccination_status',
    risk_level: 'MODERATE',
    lookback_days: 365,
    engine_codes: ['unvaccinated_or_unknown_vaccination'],
    priority_diseases: [
      'measles',
      'yellow_fever',
      'meningococcal_meningitis',
      'polio',
      'cholera',
      'typhoid_fever',
    ],
    who_ihr_ref:
      'IHR (2005) Articles 31 and 36, Annexes 6 and 7; WHO AFRO IDSR 2021, measles, poliomyelitis and yellow fever; WHO recommendations for routine immunization',
    requires_details: true,
    screening_questions: [
      'May I see your vaccination card or international certificate?',
      'Against which diseases were you vaccinated, and when was the last dose?',
      'Which countries were you in during the last 12 months?',
    ],
  },
]
