/** What a symptom means, how to recognise it and what it points to. Always shown in English. */
export interface SymptomReference {
  /**
   * States what counts as the sign, with its threshold where there is one, and which case
   * definitions it belongs to. The thresholds of related entries have to fit together:
   * 'low_grade_fever' ends just under 38 °C, 'fever' begins at 38.0 °C and 'high_fever' at about
   * 39 °C, so moving one limit means checking the other two.
   */
  definition: string
  /**
   * One observation or question for each element. In every entry the last line is about children
   * or infants and opens with that word and a colon. The prefix is ordinary text and no field
   * marks the line, so keep the wording and the position when adding signs.
   */
  clinical_signs: readonly string[]
  /**
   * Where on the body the rash starts, spreads and is densest. Only the maculopapular, the
   * vesicular or pustular and the petechial entries have it. Other entries about the skin, such as
   * 'rash_face_first' and 'painful_rash', go without, so a reader must test for the field and not
   * infer it from the code.
   */
  rash_distribution?: string
  /**
   * How the sign changes over time, and how long the traveller stays infectious. Only
   * 'rash_vesicular_pustular' fills it in, because there the stages of the lesions help to tell
   * mpox from chickenpox; for the other entries it is undefined.
   */
  progression?: string
  /** What the sign points to beside other signs, exposures or travel, and what that calls for. */
  differentiation: string
  /**
   * A single text, not a list: the titles that cite has joined with '; '. Every entry builds it
   * through cite from the keys of SOURCES, and each names at least two. Typing a title by hand
   * would compile, but it would miss later changes to the shared title.
   */
  who_source: string
}

/** The entry for a symptom code; null when there is none. */
export function findSymptomReference(code: string): SymptomReference | null {
  // The table is a plain object, so indexing it with 'constructor' or 'toString' would find what
  // it inherits from Object.prototype and return that as if it were an entry. Object.hasOwn lets
  // only the table's own codes through. The match is exact: 'fever' finds its entry, 'Fever' gives
  // null. The table is declared further down, which works because it is read when the function is
  // called; a call made while this module is still loading, before the table exists, would throw.
  return Object.hasOwn(SYMPTOM_REFERENCE_TEXTS, code)
    ? (SYMPTOM_REFERENCE_TEXTS[code] ?? null)
    : null
}

/**
 * The full titles, each written once, so that a new edition is entered here and reaches every
 * entry that cites it. There is no type annotation because keyof has to see the literal keys: with
 * a Record<string, string>, a mistyped key in cite would compile and leave a gap in the text. The
 * object must stay above the table of entries, whose calls to cite read it while the module loads.
 * One key may cover more than one publication, as HEPATITIS does with two fact sheets.
 */
const SOURCES = {
  IDSR: 'WHO AFRO Technical Guidelines for Integrated Disease Surveillance and Response, 3rd edition (2019)',
  IHR: 'International Health Regulations (2005), Annex 2',
  VHF: 'WHO Clinical management of patients with viral haemorrhagic fever: a pocket guide (2016)',
  EBOLA: 'WHO Case definition recommendations for Ebola or Marburg virus diseases (2014)',
  VPD: 'WHO Vaccine-Preventable Diseases Surveillance Standards (2018)',
  INFLUENZA: 'WHO Global Epidemiological Surveillance Standards for Influenza (2013)',
  IMCI: 'WHO Integrated Management of Childhood Illness chart booklet (2014)',
  IMAI: 'WHO IMAI District Clinician Manual (2011)',
  BEC: 'WHO-ICRC Basic Emergency Care (2018)',
  CHOLERA: 'Global Task Force on Cholera Control, Cholera Outbreak Response Field Manual (2019)',
  DIARRHOEA:
    'WHO The treatment of diarrhoea: a manual for physicians and other senior health workers (2005)',
  SHIGELLOSIS: 'WHO Guidelines for the control of shigellosis (2005)',
  MALARIA: 'WHO Guidelines for malaria (2023)',
  DENGUE: 'WHO Dengue: guidelines for diagnosis, treatment, prevention and control (2009)',
  MPOX: 'WHO Surveillance, case investigation and contact tracing for mpox: interim guidance (2024)',
  MENINGITIS: 'WHO Managing meningitis epidemics in Africa (2015)',
  PLAGUE: 'WHO Guidelines for plague management (2021)',
  RABIES: 'WHO Expert Consultation on Rabies, third report (2018)',
  ANTHRAX: 'WHO Anthrax in humans and animals, 4th edition (2008)',
  COVID: 'WHO COVID-19 case definitions (2022)',
  LASSA: 'WHO Lassa fever fact sheet',
  YELLOW_FEVER: 'WHO Yellow fever fact sheet',
  CHIKUNGUNYA: 'WHO Chikungunya fact sheet',
  ZIKA: 'WHO Zika virus fact sheet',
  HEPATITIS: 'WHO Hepatitis A and hepatitis E fact sheets',
  TB: 'WHO Consolidated guidelines on tuberculosis, module 2: screening (2021)',
}

/**
 * Looks up each key and joins the titles in the order of the arguments, so the leading source of
 * an entry goes first. cite('RABIES', 'IDSR') gives 'WHO Expert Consultation on Rabies, third
 * report (2018); ' followed by the IDSR title. The separator is a semicolon because many titles
 * contain commas, and the test of this module looks for it. Repeated keys are not removed. As a
 * const arrow function it is not usable before this line runs, so it has to stay above the table,
 * whose entries call it as they are built.
 */
const cite = (...sources: (keyof typeof SOURCES)[]) => sources.map(key => SOURCES[key]).join('; ')

/** Helps to recognise and to escalate. It names no dose: treatment is the clinician's. */
export const SYMPTOM_REFERENCE_TEXTS: Readonly<Record<string, SymptomReference>> = {
  fever: {
    definition:
      'A measured body temperature of 38.0 °C or more, or a history of fever in this illness. It is the entry criterion of most IDSR syndromes: acute haemorrhagic fever, influenza-like illness, severe acute respiratory infection, fever with rash, meningitis and malaria.',
    clinical_signs: [
      'Temperature of 38.0 °C or more; confirm a scanner reading with a clinical thermometer',
      'Hot skin, flushing, sweating or shivering',
      'Fever medicine taken in the last hours can hide it: ask',
      'Children: hot to the touch, irritable or feeding poorly; a young infant may be cold instead',
    ],
    differentiation:
      'With bleeding, or within 21 days of contact with a case or a stay in an outbreak area: suspect viral haemorrhagic fever, isolate and notify at once. With a stiff neck or confusion: meningitis or cerebral malaria, refer as an emergency. With a rash: measles or mpox, isolate. With cough and hard breathing: severe acute respiratory infection, mask and refer. Test every febrile traveller from a malaria area, but a positive test does not exclude a second infection.',
    who_source: cite('IDSR', 'EBOLA', 'MALARIA'),
  },
  cough: {
    definition:
      'A new cough, dry or with sputum. With measured fever and onset in the last 10 days it defines influenza-like illness, and severe acute respiratory infection when admission is needed. It is also part of the measles and COVID-19 definitions.',
    clinical_signs: [
      'Dry, or with sputum: note its colour and any blood',
      'Ask how long: two weeks or more calls for a tuberculosis check',
      'Fits of coughing with a whoop or vomiting afterwards',
      'Children: count the breaths and look for chest indrawing and stridor',
    ],
    differentiation:
      'Give a medical mask first. With fever and contact with poultry, camels or a severe respiratory case: suspect a new influenza subtype, MERS or SARS, isolate and notify at once. With fever, red eyes and a rash: measles, isolate. With bloody sputum and rapid worsening after a stay in a plague area: pneumonic plague, an emergency. For two weeks or more with weight loss or night sweats: refer for tuberculosis testing.',
    who_source: cite('INFLUENZA', 'IDSR', 'TB'),
  },
  bleeding: {
    definition:
      'Bleeding that no injury or known condition explains, from any site. With acute fever it is the entry criterion of the IDSR acute haemorrhagic fever syndrome: Ebola, Marburg, Lassa, Crimean-Congo, Rift Valley fever, yellow fever and severe dengue.',
    clinical_signs: [
      'Bleeding from the gums, nose, eyes or puncture sites',
      'Blood in vomit, stool or urine; black stools',
      'Bruises or purple spots without injury',
      'Vaginal bleeding outside the period, or a miscarriage with fever',
      'Children: look in the mouth and the nappy; pallor and cold hands suggest shock',
    ],
    differentiation:
      'Fever with unexplained bleeding is a viral haemorrhagic fever until proven otherwise: do not touch without full protective equipment, isolate and notify at once. Contact with a sick person, a funeral or bushmeat points to Ebola or Marburg; caves or mines to Marburg; rodents in West Africa to Lassa; ticks or slaughter to Crimean-Congo; sick livestock to Rift Valley fever; jaundice to yellow fever. Most patients with Ebola do not bleed, so its absence excludes nothing.',
    who_source: cite('IDSR', 'VHF', 'EBOLA'),
  },
  jaundice: {
    definition:
      'Yellowing of the whites of the eyes or of the skin. Its acute onset is the entry criterion of the acute jaundice syndrome, and jaundice within 14 days of the onset of fever defines a suspected case of yellow fever.',
    clinical_signs: [
      'Yellow whites of the eyes, best seen in daylight',
      'On dark skin, look under the tongue and at the palms',
      'Dark urine, pale stools or itching',
      'Children: yellow palms and soles in a newborn need urgent referral',
    ],
    differentiation:
      'With fever after a stay in a yellow fever area, above all without vaccination: suspect yellow fever, protect from mosquito bites and notify at once. With bleeding: handle as a viral haemorrhagic fever. With calf pain and red eyes after flood water: leptospirosis. With pallor or confusion: severe malaria, an emergency. After unsafe water or food: hepatitis A or E; refer a pregnant woman urgently, as hepatitis E can be fatal.',
    who_source: cite('IDSR', 'VPD', 'YELLOW_FEVER', 'HEPATITIS'),
  },
  rash_maculopapular: {
    definition:
      'A rash of flat spots and small raised bumps, without blisters. With fever it defines a suspected case of measles or rubella. It also occurs in dengue, Zika, chikungunya, rickettsial infections and around the fifth day of Ebola and Marburg disease.',
    clinical_signs: [
      'Flat and slightly raised spots that may run together',
      'Fades when pressed',
      'On dark skin it is easier to feel than to see: use side light',
      'Children: look for cough, runny nose, red eyes and white spots inside the cheeks',
    ],
    rash_distribution:
      'Measles and rubella start on the face and behind the ears and spread down to the trunk and limbs, measles over about three days and rubella within one. The rashes of dengue, Ebola and Marburg are mostly on the trunk.',
    differentiation:
      'With fever and cough, runny nose or red eyes: suspect measles, mask, isolate in a separate room and notify. With swollen nodes behind the ears: rubella, keep away from pregnant women. With joint pain or pain behind the eyes after mosquito bites: dengue, chikungunya or Zika. With vomiting and diarrhoea after a stay in an outbreak area: Ebola or Marburg, isolate and notify at once. Spots that do not fade when pressed are an emergency.',
    who_source: cite('VPD', 'IDSR', 'DENGUE', 'VHF'),
  },
  rash_vesicular_pustular: {
    definition:
      'A rash of blisters filled with clear fluid (vesicles) or pus (pustules). An unexplained acute rash of this kind is the entry criterion for suspected mpox, and for smallpox, which must always be notified under the IHR.',
    clinical_signs: [
      'Firm, deep, well-bounded lesions, often with a central dip, in mpox and smallpox',
      'Thin-walled, itchy blisters in chickenpox',
      'Lesions in the mouth or on the genitals or anus, sometimes only one',
      'Swollen nodes in the neck, armpit or groin',
      'Children: look at the eyes and mouth, and ask whether the child can drink',
    ],
    rash_distribution:
      'Mpox and smallpox are densest on the face and limbs and involve the palms and soles; mpox caught by sexual contact may start, and stay, around the genitals, anus or mouth. Chickenpox is densest on the trunk and usually spares the palms and soles.',
    progression:
      'In mpox the rash comes before, with or up to a few days after the fever. Flat spots become bumps, blisters and then pustules, a day or two for each step, and crust in the second week. The traveller is infectious until all scabs have fallen and new skin has formed, usually after two to four weeks. Chickenpox comes in crops that crust within a week.',
    differentiation:
      'With swollen lymph nodes, or close or sexual contact with a case in the last 21 days: suspect mpox, cover the lesions, mask, isolate and notify. Itchy lesions of different ages, mostly on the trunk: chickenpox, which also needs isolation. High fever and prostration followed by deep lesions all at one stage: smallpox must be excluded, so isolate and call the national IHR focal point at once. Refer young children, pregnant women and people with weak immunity urgently.',
    who_source: cite('MPOX', 'IDSR', 'IHR'),
  },
  petechial_or_purpuric_rash: {
    definition:
      'Bleeding into the skin: pinpoint spots (petechiae) or larger patches (purpura) that do not fade when pressed. With fever it counts towards the acute haemorrhagic fever syndrome and is a sign of meningococcal sepsis and of dengue.',
    clinical_signs: [
      'Red, purple or brown spots that stay visible under a pressed glass',
      'Bruises without injury',
      'On dark skin, look at the palms, soles, palate and inner eyelids',
      'Children: undress fully; new spots can appear within minutes',
    ],
    rash_distribution:
      'It often starts on the legs and where clothing presses. In meningococcal sepsis it spreads over the trunk and limbs within hours and the spots merge; in haemorrhagic fevers it also appears on the palate and around puncture sites.',
    differentiation:
      'With fever this is always an emergency. With a stiff neck, drowsiness or cold limbs: meningococcal disease, which can kill in hours, so mask, arrange immediate treatment and notify. With other bleeding or exposure in an outbreak area: viral haemorrhagic fever, isolate with full protective equipment. Large bruises after a tick bite or slaughtering: Crimean-Congo fever. With abdominal pain or vomiting as the fever falls: severe dengue, refer urgently.',
    who_source: cite('IDSR', 'MENINGITIS', 'DENGUE', 'VHF'),
  },
  watery_diarrhea: {
    definition:
      'Three or more loose, watery stools without blood in 24 hours, for less than seven days. It is the entry criterion of acute watery diarrhoea, and of suspected cholera when it causes severe dehydration or occurs in an outbreak area.',
    clinical_signs: [
      'Frequent, large, liquid stools without blood',
      'Often with vomiting and leg cramps',
      'Thirst, dry mouth and little urine',
      'Children: sunken eyes, restlessness and a slow skin pinch',
    ],
    differentiation:
      'Assess dehydration and start oral rehydration without waiting. Profuse and painless, with little or no fever, or with severe dehydration at two years or older: suspect cholera, isolate with a separate toilet and notify at once. With fever after contact with a case or a funeral in an outbreak area: suspect Ebola or Marburg and use full protective equipment. In several travellers of one conveyance: report a cluster.',
    who_source: cite('CHOLERA', 'IDSR', 'DIARRHOEA'),
  },
  bloody_diarrhea: {
    definition:
      'Loose stools with visible blood (dysentery). It is the entry criterion of the IDSR condition diarrhoea with blood, most often due to Shigella, and with fever it also counts as a bleeding sign of the acute haemorrhagic fever syndrome.',
    clinical_signs: [
      'Small, frequent stools with blood and mucus',
      'Cramps and painful straining',
      'Fever and loss of appetite',
      'Children: ask the carer about blood in the nappy; look for dehydration and convulsions',
    ],
    differentiation:
      'With fever and cramps: suspect shigellosis, give a separate toilet, rehydrate, refer for a stool sample and treatment, and report clusters. With bleeding elsewhere or exposure in an outbreak area: viral haemorrhagic fever, isolate and notify at once. After eating an animal found dead: intestinal anthrax, an emergency. Pallor and little urine in a child suggest kidney damage and need urgent referral.',
    who_source: cite('SHIGELLOSIS', 'IDSR', 'EBOLA'),
  },
  severe_dehydration: {
    definition:
      'A life-threatening loss of body fluid, shown by two or more of: lethargy or unconsciousness, sunken eyes, being unable to drink, and a very slow skin pinch. With acute watery diarrhoea at two years or older it defines suspected cholera.',
    clinical_signs: [
      'Lethargic or unconscious',
      'Sunken eyes; unable to drink or drinking poorly',
      'Skin pinch goes back in two seconds or more',
      'Weak or absent pulse, cold hands and feet, no urine',
      'Children: floppy, no tears, sunken fontanelle',
    ],
    differentiation:
      'This is an emergency whatever the cause: arrange intravenous fluids and transfer now, and give oral rehydration on the way if the traveller is awake and can drink. With watery or rice-water stools: cholera, isolate and notify at once. With fever, vomiting and exposure in an outbreak area: Ebola or Marburg, treat only in full protective equipment. A malnourished child needs a clinician to guide the fluids.',
    who_source: cite('CHOLERA', 'DIARRHOEA', 'IMCI'),
  },
  stiff_neck: {
    definition:
      'Pain and resistance when the head is bent forward, a sign of irritation of the linings of the brain. With sudden fever it is the entry criterion for suspected bacterial meningitis, including meningococcal disease.',
    clinical_signs: [
      'Cannot bring the chin to the chest',
      'Severe headache, vomiting and dislike of light',
      'Do not test the neck after an injury',
      'Infants: the neck may be soft; look for a bulging fontanelle, a high-pitched cry or poor feeding',
    ],
    differentiation:
      'With fever: suspect meningitis, mask, refer as an emergency and notify; treatment must not wait for tests. With a rash that does not fade, or after travel in the African meningitis belt or a mass gathering: meningococcal disease, so also list close contacts. With confusion or seizures, consider encephalitis and cerebral malaria as well. With a locked jaw and spasms after a wound: tetanus, an emergency.',
    who_source: cite('MENINGITIS', 'IDSR', 'IMCI'),
  },
  paralysis_acute_flaccid: {
    definition:
      'Sudden floppy weakness of one or more limbs. Every case in a child under 15 years, and at any age when polio is suspected, is reported as acute flaccid paralysis. Polio due to wild poliovirus must always be notified under the IHR.',
    clinical_signs: [
      'A limp limb with weak or absent reflexes',
      'In polio, usually uneven, in the legs, with feeling preserved',
      'Fever at the onset, and weakness that peaks within a few days',
      'Children: a new limp, a dragged leg, or no longer sitting or standing',
    ],
    differentiation:
      'Notify every case at once, whatever the likely cause, and record polio vaccination and travel. Two stool samples, at least 24 hours apart, are needed within 14 days of the onset. Even weakness that climbs from the feet suggests Guillain-Barré syndrome, which can follow Zika. Weakness that descends, with double vision, suggests botulism; after an animal bite, paralytic rabies. Any trouble with breathing or swallowing is an emergency.',
    who_source: cite('VPD', 'IDSR', 'IHR'),
  },
  hydrophobia: {
    definition:
      'Painful spasms of the throat and terror on trying to drink, or at the sight or sound of water. It is the hallmark of furious rabies, and with an acute brain illness it meets the definition of a suspected human case.',
    clinical_signs: [
      'Throat spasms on drinking, or when air blows on the face',
      'Agitation that alternates with calm, clear periods',
      'Drooling, and tingling or pain at an old bite',
      'Children: bites and scratches often go unreported, so look for scars',
    ],
    differentiation:
      'With a bite, scratch or lick from a dog, bat or other mammal, usually one to three months earlier: suspect rabies, keep the traveller in a quiet room, avoid saliva, refer and notify at once. Never offer water as a test. Anyone else exposed to the animal or to the saliva needs wound washing and urgent assessment for vaccination. Spasms with a locked jaw and a clear mind suggest tetanus.',
    who_source: cite('RABIES', 'IDSR'),
  },
  swollen_lymph_nodes: {
    definition:
      'Enlarged glands in the neck, under the jaw, in the armpits or in the groin. With fever and a blistering rash they set mpox apart from chickenpox and smallpox. They also support the definitions of rubella, plague and diphtheria.',
    clinical_signs: [
      'Lumps of more than about 1 cm, felt with a gloved hand',
      'Note whether they are in one place or several, and whether they are tender',
      'Look for a wound, bite or sore in the area that they drain',
      'Children: small, mobile neck nodes are common and often harmless',
    ],
    differentiation:
      'With a blistering rash or genital sores: suspect mpox, isolate and notify. One very painful swelling with sudden fever: bubonic plague, refer and notify at once. Behind the ears with a fine rash: rubella. A swollen neck with a grey membrane in the throat: diphtheria, mask and refer as an emergency. Painless for weeks, with weight loss: refer for tuberculosis and HIV testing.',
    who_source: cite('MPOX', 'IDSR', 'VPD'),
  },
  painful_swollen_lymph_nodes: {
    definition:
      'A very tender swelling of one or a few glands (a bubo), most often in the groin, armpit or neck. With sudden fever, chills, headache and severe malaise it is the entry criterion for suspected bubonic plague.',
    clinical_signs: [
      'A tense swelling so tender that the limb is held still',
      'Warm, swollen skin over it; do not squeeze or cut it',
      'Flea bites on the same limb',
      'Children: may limp or refuse to move an arm or the neck',
    ],
    differentiation:
      'With sudden fever within about a week of a stay in a plague area, flea bites or contact with dead rodents: suspect plague, refer for treatment the same day and notify at once. Any cough or chest pain may mean pneumonic plague: mask and isolate. With an ulcer after handling wild animals: tularaemia. With a black scab: anthrax or a rickettsial infection. With genital sores or blisters: mpox or a sexually transmitted infection.',
    who_source: cite('PLAGUE', 'IDSR'),
  },
  severe_headache: {
    definition:
      'A headache that stops normal activity or is the worst the traveller has had. With fever it supports the definitions of meningitis, dengue, malaria and the viral haemorrhagic fevers; a sudden one is a danger sign by itself.',
    clinical_signs: [
      'Cannot carry on walking, talking or working as usual',
      'Vomiting, dislike of light or disturbed vision',
      'Pain behind the eyes that worsens when they move',
      'Children: holding the head, constant crying or unusual sleepiness',
    ],
    differentiation:
      'With fever and a stiff neck, confusion or seizures: meningitis or cerebral malaria, refer as an emergency. With pain behind the eyes and aching bones: dengue. With sudden fever and great weakness after a stay in an outbreak area, a cave or a mine: Ebola or Marburg, isolate and notify at once. Reaching its peak within a minute, with one-sided weakness, or in late pregnancy: an emergency even without fever.',
    who_source: cite('IMAI', 'MENINGITIS', 'DENGUE', 'VHF'),
  },
  altered_consciousness: {
    definition:
      'New confusion, drowsiness or unresponsiveness. It is an emergency sign at any age, and with fever an entry criterion for suspected meningitis, acute encephalitis and severe malaria.',
    clinical_signs: [
      'Less than alert: responds only to voice, only to pain or not at all',
      'Does not know the place or the date; behaves strangely',
      'Ask companions what is usual for the traveller',
      'Children: hard to wake, does not look at the carer, cannot drink or breastfeed',
    ],
    differentiation:
      'Keep the airway open, use the recovery position, check blood sugar and call for emergency transfer. With fever after a stay in a malaria area: cerebral malaria. With a stiff neck: meningitis. With bleeding or exposure in an outbreak area: late viral haemorrhagic fever, use full protective equipment and notify at once. After contact with bats, pigs or raw date palm sap: Nipah, isolate. With profuse diarrhoea: shock from dehydration. Never put it down to alcohol without an examination.',
    who_source: cite('BEC', 'IDSR', 'MALARIA', 'IMCI'),
  },
  skin_eschar: {
    definition:
      'A dry, black scab over an ulcer, usually painless. With surrounding swelling and a link to sick animals or their products it is the entry criterion for cutaneous anthrax. It also marks the bite in tick-borne and scrub typhus.',
    clinical_signs: [
      'An itchy bump that blisters and turns into a black, sunken scab in two to six days',
      'Marked swelling around it, without pus, in anthrax',
      'Swollen nodes nearby',
      'Children: search the scalp, armpits and groin',
    ],
    differentiation:
      'On the hands, arms, face or neck after handling carcasses, hides or wool: suspect anthrax, cover it without cutting or squeezing, refer and notify at once. Swelling of the face or neck threatens the airway and is an emergency. With fever, headache and a rash after a walk in the bush: a rickettsial infection, refer the same day. Several cases without animal contact may mean a deliberate release: call the national level.',
    who_source: cite('ANTHRAX', 'IDSR'),
  },
  hearing_loss: {
    definition:
      'New loss of hearing in one or both ears, during or after a febrile illness. It is one of the signs of the IDSR definition of suspected Lassa fever, and affects about a quarter of those who survive it.',
    clinical_signs: [
      'Asks for words to be repeated, or misses a whisper',
      'Ringing in the ears or unsteadiness',
      'No discharge or wax to explain it',
      'Children: no longer turn to a voice or a sound',
    ],
    differentiation:
      'With fever, sore throat, chest pain or a swollen face within 21 days of a stay in West Africa or contact with rodents: suspect Lassa fever, isolate and notify at once. With a stiff neck or headache: meningitis, an emergency. With swelling in front of the ears: mumps. Ear pain after a flight without fever is usually due to pressure, but any sudden deafness needs a clinician the same day.',
    who_source: cite('LASSA', 'IDSR', 'VHF'),
  },
  mucosal_lesions: {
    definition:
      'Sores, ulcers, blisters or patches on the moist linings of the mouth, throat, eyes, genitals or anus. Unexplained lesions meet the definition of suspected mpox even without a skin rash; others point to measles or diphtheria.',
    clinical_signs: [
      'Ulcers or blisters on the lips, tongue or palate',
      'Genital or anal sores, or rectal pain: ask in private',
      'Tiny white spots inside the cheeks (Koplik spots)',
      'A grey membrane on the tonsils: do not scrape it',
      'Children: drooling and refusing to eat or drink',
    ],
    differentiation:
      'With swollen nodes, a rash, or close or sexual contact with a case in the last 21 days: suspect mpox, isolate and notify. Koplik spots with fever and cough: measles a day or two before its rash, isolate now. A grey membrane with a swollen neck: diphtheria, mask and refer as an emergency. With blisters on the hands and feet of a child: hand, foot and mouth disease. With peeling skin after a new medicine: a severe drug reaction, an emergency.',
    who_source: cite('MPOX', 'VPD', 'IMCI'),
  },
  shortness_of_breath: {
    definition:
      'The feeling of not getting enough air, at rest or on slight effort. With fever and cough it points to infection of the lungs and supports the definitions of severe acute respiratory infection, COVID-19, MERS and SARS.',
    clinical_signs: [
      'Stops for breath when walking or speaking',
      'Fast breathing: count for a full minute at rest',
      'Oxygen saturation may be low although the traveller looks well',
      'Children: pause while feeding, or breathe fast when calm',
    ],
    differentiation:
      'Mask the traveller and measure oxygen saturation: below 90 % is an emergency. With fever within 14 days of contact with camels or a hospital in the Arabian Peninsula: suspect MERS; with sick poultry: avian influenza. Isolate and notify both at once. Sudden, with chest pain or a swollen leg after a long journey: a clot in the lung or a heart attack, refer as an emergency.',
    who_source: cite('INFLUENZA', 'COVID', 'BEC'),
  },
  difficulty_breathing: {
    definition:
      'Breathing that is visibly laboured, fast or noisy. It is an emergency sign. With fever and cough it points to severe acute respiratory infection or severe pneumonia, and it is one of the symptoms of the Ebola and Marburg definition.',
    clinical_signs: [
      'Cannot speak a full sentence; uses the neck muscles to breathe',
      'More than 30 breaths a minute in an adult, or oxygen saturation below 90 %',
      'Blue or grey lips, stridor or wheeze',
      'Children: 50 or more breaths a minute at 2 to 11 months, 40 or more at 1 to 4 years',
      'Children: chest indrawing, grunting or flaring nostrils',
    ],
    differentiation:
      'Sit the traveller up, give oxygen if there is any and arrange emergency transfer, with staff in masks. With fever and contact with poultry, camels or a cluster of severe pneumonia: a new influenza subtype, MERS or SARS, isolate and notify at once. With bloody sputum: pneumonic plague. With stridor and a grey membrane in the throat: diphtheria. Deep, fast breathing with a clear chest occurs in severe malaria and in shock. With a swollen face or hives: anaphylaxis.',
    who_source: cite('BEC', 'IMCI', 'INFLUENZA', 'IHR'),
  },
  high_fever: {
    definition:
      'A measured temperature of about 39 °C or more. It meets the fever criterion of every IDSR syndrome and is typical of malaria, dengue, measles, meningitis, typhoid fever and the viral haemorrhagic fevers.',
    clinical_signs: [
      'Confirmed with a clinical thermometer after a rest in the shade',
      'Hot skin, fast pulse and fast breathing',
      'Shaking chills or drenching sweats',
      'Children: risk of convulsions; any fever under two months needs urgent referral',
    ],
    differentiation:
      'Look for danger signs first: confusion, a stiff neck, bleeding, hard breathing or shock call for emergency transfer. After a stay in a malaria area, test the same day. Within 21 days of exposure in an outbreak area: suspect viral haemorrhagic fever, isolate before any blood test and notify at once. Rising over a week with abdominal pain: typhoid. With confusion after long exposure to heat: heat stroke, cool at once.',
    who_source: cite('IDSR', 'MALARIA', 'IMAI'),
  },
  low_grade_fever: {
    definition:
      'A temperature slightly above normal, from about 37.5 °C to just under 38 °C. It is typical of rubella, Zika, diphtheria and tuberculosis, and may be the beginning of any febrile illness or a fever held down by medicine.',
    clinical_signs: [
      'Still raised after a rest in the shade',
      'Feels warm or unwell, or sweats at night',
      'Ask about fever medicine in the last hours',
      'Children: remove extra clothing and measure again',
    ],
    differentiation:
      'In a contact of a viral haemorrhagic fever case, any rise in temperature calls for isolation and immediate notification. With a fine rash and nodes behind the ears: rubella. With an itchy rash and red eyes: Zika, so ask about pregnancy. With a grey membrane in the throat: diphtheria, an emergency. For weeks, with cough and weight loss: refer for tuberculosis testing. It does not exclude malaria.',
    who_source: cite('IDSR', 'VPD', 'ZIKA', 'TB'),
  },
  sudden_onset_fever: {
    definition:
      'Fever that rises within hours in somebody who was well. It opens the definitions of suspected Ebola and Marburg disease, meningitis and plague, and is typical of influenza, dengue, chikungunya and yellow fever.',
    clinical_signs: [
      'The traveller can name the day, often the hour, when it began',
      'Chills, headache and muscle pain from the start',
      'Quickly too weak for usual activity',
      'Children: abruptly stop playing; may have a convulsion',
    ],
    differentiation:
      'After contact with a case or a dead or sick animal, or with three or more of headache, vomiting, diarrhoea, loss of appetite, lethargy, aches, stomach pain, hiccups and trouble swallowing or breathing in an outbreak area: suspect Ebola or Marburg, isolate and notify at once. With a stiff neck: meningitis, an emergency. With a painful bubo: plague. With severe joint pain: chikungunya. A gradual onset is more like typhoid or Lassa fever.',
    who_source: cite('EBOLA', 'IDSR', 'PLAGUE'),
  },
  chills: {
    definition:
      'Feeling cold and shivering while the temperature rises; violent shaking is called a rigor. Chills support the definitions of malaria and plague and are common in influenza, pneumonia and infection of the blood.',
    clinical_signs: [
      'Shivering or chattering teeth in a warm place',
      'Goose flesh and cold hands, then heat and sweating',
      'The temperature may still be normal: measure again in half an hour',
      'Children: mottled skin; a shivering child responds, a convulsing one does not',
    ],
    differentiation:
      'In attacks, with sweats, after a stay in a malaria area: test for malaria the same day. With a painful bubo or bloody sputum: plague, isolate and notify at once. With cough and chest pain: pneumonia or influenza, mask. With calf pain after flood water: leptospirosis. With confusion, fast breathing or a weak pulse: sepsis, refer as an emergency.',
    who_source: cite('MALARIA', 'PLAGUE', 'IMAI'),
  },
  headache: {
    definition:
      'Pain anywhere in the head that is new with this illness. Alone it points to little, but with fever it counts towards the definitions of Ebola and Marburg disease, dengue, typhoid fever, plague, mpox and COVID-19.',
    clinical_signs: [
      'Ask when it began, where it is and how bad it is',
      'Check for a stiff neck, dislike of light and confusion',
      'Pain behind the eyes',
      'Children: irritable, holding the head or unusually quiet',
    ],
    differentiation:
      'With fever and a stiff neck or drowsiness: meningitis, refer as an emergency. With fever after a stay in a malaria area: test the same day. With pain behind the eyes and a rash: dengue. With fever, weakness and vomiting within 21 days of exposure in an outbreak area: viral haemorrhagic fever, isolate and notify at once. Without fever or danger signs it often follows thirst or lack of sleep on the journey.',
    who_source: cite('IDSR', 'EBOLA', 'DENGUE'),
  },
  muscle_pain: {
    definition:
      'Aching or tender muscles that effort or injury does not explain. With fever it counts towards the definitions of Ebola and Marburg disease, dengue, mpox and COVID-19, and it is prominent in influenza and leptospirosis.',
    clinical_signs: [
      'Aches all over, often worst in the back and thighs',
      'Tender calves',
      'Strength is kept: true weakness is another sign',
      'Children: refuse to walk, or cry when picked up',
    ],
    differentiation:
      'With fever, cough and sore throat: influenza-like illness, mask. With pain behind the eyes and a rash: dengue. In the calves, with red eyes or jaundice after fresh water: leptospirosis, refer the same day. With sudden fever after a tick bite, slaughtering or contact with a case: viral haemorrhagic fever, isolate and notify at once. Cramps with watery diarrhoea show loss of salts, as in cholera.',
    who_source: cite('IDSR', 'EBOLA', 'DENGUE'),
  },
  joint_pain: {
    definition:
      'New pain in one or more joints, with or without swelling. With sudden fever, severe joint pain is the entry criterion for suspected chikungunya; it also counts towards dengue, Zika, rubella, and Ebola and Marburg disease.',
    clinical_signs: [
      'Often on both sides, in the hands, wrists, ankles and feet',
      'Swelling and stiffness; a stooped walk',
      'Ask whether it was there before this illness',
      'Children: limping, or not using a limb',
    ],
    differentiation:
      'Disabling, with high fever after mosquito bites: suspect chikungunya, protect from further bites and report. Milder, with an itchy rash and red eyes: Zika, so ask about pregnancy. With bleeding or abdominal pain: dengue with warning signs, refer urgently; aspirin and similar painkillers are avoided until dengue is excluded. With weeks of fever after raw milk: brucellosis. One hot, swollen joint with fever needs urgent referral.',
    who_source: cite('CHIKUNGUNYA', 'DENGUE', 'ZIKA', 'IDSR'),
  },
  fatigue: {
    definition:
      'Unusual tiredness that rest does not relieve and that the journey does not explain. It is an early sign of many infections and counts towards the definitions of COVID-19, mpox, viral hepatitis, and Ebola and Marburg disease.',
    clinical_signs: [
      'Usual tasks take more effort',
      'Still tired after sleep',
      'Look for pallor and yellow eyes',
      'Children: play less and sleep more',
    ],
    differentiation:
      'Alone it needs only advice and a temperature check. With fever within 21 days of exposure in an outbreak area: an early viral haemorrhagic fever is possible, isolate and notify at once. With fever after a stay in a malaria area: test the same day. With dark urine and loss of appetite: hepatitis. For weeks, with cough or weight loss: refer for tuberculosis and HIV testing.',
    who_source: cite('IDSR', 'COVID', 'EBOLA'),
  },
  severe_fatigue: {
    definition:
      'Exhaustion so deep that the traveller cannot stand, sit or walk without help (prostration). It is a criterion of severe malaria, a warning sign in dengue, and an early, marked feature of Ebola and Marburg disease.',
    clinical_signs: [
      'Needs to be supported or carried',
      'Slow to answer, with an expressionless face',
      'Fast, weak pulse, or fainting on standing',
      'Children: cannot sit up or breastfeed; lethargy is a general danger sign',
    ],
    differentiation:
      'With fever, refer urgently whatever the cause. Within 21 days of contact with a case, a funeral or a stay in an outbreak area: suspect viral haemorrhagic fever, do not help the traveller up without protective equipment, isolate and notify at once. After a stay in a malaria area: severe malaria, an emergency. As the fever falls around the third to seventh day: dengue entering its critical phase.',
    who_source: cite('MALARIA', 'VHF', 'DENGUE', 'IMCI'),
  },
  weakness: {
    definition:
      'A general loss of strength or feeling of being unwell (malaise), as opposed to paralysis of a limb. It counts towards the definitions of Lassa fever, Ebola and Marburg disease, mpox and COVID-19.',
    clinical_signs: [
      'Trouble rising from a chair or carrying luggage',
      'Compare both sides of the face, both arms and both legs',
      'Dizziness on standing',
      'Children: floppy, with a weak cry or suck',
    ],
    differentiation:
      'Growing over days, with fever and sore throat after a stay in West Africa: suspect Lassa fever, isolate and notify at once. With diarrhoea or vomiting: assess dehydration. A floppy limb is acute flaccid paralysis and is notified at once. With drooping eyelids and double vision: botulism, an emergency. Sudden and on one side, or with slurred speech: a stroke, an emergency.',
    who_source: cite('IDSR', 'LASSA', 'BEC'),
  },
  anorexia: {
    definition:
      'Loss of appetite that is new with this illness. With fever it is one of the symptoms of the Ebola and Marburg definition, and it is an early sign of viral hepatitis, typhoid fever and yellow fever.',
    clinical_signs: [
      'Eats much less than usual, or has missed meals',
      'Ask whether the traveller can still drink',
      'Loose clothes or known weight loss',
      'Children: being unable to drink or breastfeed is a general danger sign',
    ],
    differentiation:
      'With sudden fever, weakness and vomiting after exposure in an outbreak area: viral haemorrhagic fever, isolate and notify at once. With nausea, dark urine or yellow eyes: hepatitis or yellow fever, refer and report. With a week of fever and abdominal pain: typhoid. With weight loss and a long cough: tuberculosis. Refer a child who cannot drink as an emergency.',
    who_source: cite('EBOLA', 'IDSR', 'IMCI'),
  },
  nausea: {
    definition:
      'The feeling of being about to vomit. Alone it points to little, but with fever it counts towards the definitions of dengue, typhoid fever, Lassa fever and COVID-19, and it often comes before the jaundice of hepatitis and yellow fever.',
    clinical_signs: [
      'Queasiness, a watering mouth or retching',
      'Turns away from food',
      'Ask about motion sickness, pregnancy and new medicines',
      'Children: pale, quiet and refusing food',
    ],
    differentiation:
      'Without fever, and easing after the journey: usually motion sickness. With fever, aches and a rash: dengue. With dark urine or yellow eyes: hepatitis or yellow fever, refer and report. In several people who shared a meal: report a foodborne cluster. With fever after exposure in an outbreak area: viral haemorrhagic fever, isolate and notify at once.',
    who_source: cite('IDSR', 'DENGUE', 'HEPATITIS'),
  },
  vomiting: {
    definition:
      'Forceful emptying of the stomach. With fever it is one of the symptoms of the Ebola, Marburg and Lassa definitions. It is common in cholera, and persistent vomiting is a warning sign in dengue.',
    clinical_signs: [
      'Ask how often, and whether fluids stay down',
      'Blood, or vomit like coffee grounds, counts as bleeding',
      'Look for signs of dehydration',
      'Children: vomiting everything is a general danger sign',
    ],
    differentiation:
      'Treat vomit as infectious: keep people away and disinfect in protective equipment. With fever within 21 days of exposure in an outbreak area, or with fever and blood: viral haemorrhagic fever, isolate and notify at once. With profuse watery diarrhoea: cholera, rehydrate and notify. With headache and a stiff neck: meningitis, an emergency. In several travellers of one conveyance: report a cluster.',
    who_source: cite('EBOLA', 'CHOLERA', 'DENGUE', 'IMCI'),
  },
  diarrhea: {
    definition:
      'Three or more loose or liquid stools in 24 hours. It is the entry criterion of the IDSR conditions acute watery diarrhoea and diarrhoea with blood, and with fever one of the symptoms of the Ebola and Marburg definition.',
    clinical_signs: [
      'Ask how many stools, for how many days, and whether watery or bloody',
      'Cramps, vomiting or fever',
      'Thirst, sunken eyes and a slow skin pinch show dehydration',
      'Children: dehydrate quickly; frequent soft stools are normal in a breastfed infant',
    ],
    differentiation:
      'Assess dehydration and offer oral rehydration. Profuse and watery, above all after a stay in a cholera area: suspect cholera, isolate and notify at once. With blood: dysentery, refer. With fever within 21 days of exposure in an outbreak area: Ebola or Marburg, isolate with full protective equipment. With a week of fever: typhoid. With fever after a stay in a malaria area, also test for malaria.',
    who_source: cite('DIARRHOEA', 'IDSR', 'CHOLERA', 'EBOLA'),
  },
  rice_water_diarrhea: {
    definition:
      'Profuse, pale, cloudy stools with flecks of mucus, like water in which rice was washed. It is the classic sign of severe cholera, which can kill by dehydration within hours and is always assessed under Annex 2 of the IHR.',
    clinical_signs: [
      'Large, painless, nearly colourless stools with a faint fishy smell',
      'Vomiting and leg cramps, usually without fever',
      'Sunken eyes, wrinkled fingers and a weak pulse',
      'Children: drowsiness or convulsions may mean low blood sugar',
    ],
    differentiation:
      'Handle as cholera wherever the traveller comes from: start oral rehydration now, arrange intravenous fluids for severe dehydration, isolate with a separate toilet and notify at once. Disinfect with chlorine, take a stool sample without delaying treatment, and list those who shared water, food or the conveyance in the last five days. High fever or blood suggests another cause.',
    who_source: cite('CHOLERA', 'IDSR', 'IHR'),
  },
  abdominal_pain: {
    definition:
      'Pain or cramps in the belly. With fever it counts towards the definitions of typhoid fever, dysentery, and Ebola and Marburg disease. Severe or continuous pain is a warning sign in dengue.',
    clinical_signs: [
      'Ask where it is, and whether it is constant or comes in waves',
      'A hard, swollen or very tender belly is a danger sign',
      'Ask women about pregnancy',
      'Children: draw up the legs and cry in bouts',
    ],
    differentiation:
      'With a week of rising fever: typhoid; sudden worsening may be a perforation, an emergency. With vomiting or bleeding as the fever falls: severe dengue, refer urgently. With fever and diarrhoea after exposure in an outbreak area: viral haemorrhagic fever, isolate and notify at once. Under the right ribs, with yellow eyes: hepatitis. A rigid belly, or pain with fainting or bleeding in pregnancy, needs emergency transfer.',
    who_source: cite('IDSR', 'DENGUE', 'EBOLA', 'BEC'),
  },
  dark_urine: {
    definition:
      'Urine the colour of tea or cola, due to bile pigment or broken-down blood. It supports the acute jaundice syndrome and the definition of acute viral hepatitis, and in malaria it is a sign of severe disease.',
    clinical_signs: [
      'Brown or black urine that stays dark after drinking',
      'Yellow eyes or pale stools',
      'Ask how much urine is passed; red urine may be blood',
      'Children: brown stains in the nappy, with pallor',
    ],
    differentiation:
      'With nausea and yellow eyes: hepatitis A or E, refer and report. With fever and jaundice after a stay in a yellow fever area: notify at once. With fever and pallor after a stay in a malaria area: severe malaria, an emergency. With calf pain and little urine after flood water: leptospirosis, refer urgently. Deep yellow urine that clears with drinking is only a lack of fluid.',
    who_source: cite('HEPATITIS', 'IDSR', 'MALARIA'),
  },
  sore_throat: {
    definition:
      'Pain in the throat, worse on swallowing. It is common in influenza-like illness and COVID-19, is one of the signs of the Lassa fever definition, and with a membrane that sticks to the throat defines suspected diphtheria.',
    clinical_signs: [
      'Red throat or swollen tonsils, with or without white patches',
      'A grey membrane that bleeds when touched: do not scrape it',
      'Hoarseness, or a swollen neck',
      'Children: drooling or stridor is an emergency; do not examine the throat',
    ],
    differentiation:
      'With fever, cough and a runny nose: influenza-like illness, mask. With a grey membrane or a swollen neck: suspect diphtheria, isolate, refer as an emergency and notify. With fever, chest pain or a swollen face after a stay in West Africa: Lassa fever, isolate and notify at once. Painful swallowing with fever after exposure in an outbreak area: Ebola or Marburg. With mouth ulcers and swollen nodes: mpox.',
    who_source: cite('VPD', 'IDSR', 'LASSA', 'COVID'),
  },
  coryza: {
    definition:
      'A runny or blocked nose with sneezing. It is most often a common cold, but with fever and a rash it is one of the three classic signs of measles, beside cough and red eyes. It also counts towards the COVID-19 definition.',
    clinical_signs: [
      'Clear or thick discharge from the nose',
      'Sneezing and watering eyes',
      'Itching without fever suggests an allergy',
      'Infants: a blocked nose hinders feeding',
    ],
    differentiation:
      'With high fever, cough and red eyes, above all without vaccination: suspect measles, which spreads from four days before its rash, so mask, isolate and look inside the cheeks. With fever and aches: influenza or COVID-19, mask; after contact with sick poultry, notify at once. Followed by fits of coughing: whooping cough, keep away from infants. Alone it needs only advice on hygiene.',
    who_source: cite('VPD', 'INFLUENZA', 'COVID'),
  },
  conjunctivitis: {
    definition:
      'Red, inflamed eyes, with or without discharge. With fever and a rash it supports the definitions of measles and Zika. Red eyes without pus also occur in leptospirosis, avian influenza, and Ebola and Marburg disease.',
    clinical_signs: [
      'Redness of the whites of one or both eyes',
      'Watering, pus or a gritty feeling',
      'A solid red patch is bleeding, not inflammation',
      'Children: with measles, a cloudy cornea needs urgent referral',
    ],
    differentiation:
      'With fever, cough and a rash: suspect measles, isolate and notify. With an itchy rash and joint pain: Zika. With calf pain after flood water: leptospirosis. With fever and weakness after exposure in an outbreak area: viral haemorrhagic fever, isolate and notify at once. After contact with sick poultry or cattle: avian influenza, notify at once. Eye pain, loss of vision or blisters near the eye need urgent referral.',
    who_source: cite('VPD', 'ZIKA', 'VHF', 'IDSR'),
  },
  loss_of_taste_smell: {
    definition:
      'A recent loss or change of smell or taste without another cause. It is a characteristic sign of COVID-19, though less common with later variants, and may be the only symptom.',
    clinical_signs: [
      'Cannot smell soap or coffee, or finds food tasteless',
      'Begins suddenly, often without a blocked nose',
      'Ask rather than test, so that the mask stays on',
      'Children: rarely say so, but may refuse food',
    ],
    differentiation:
      'With fever, cough or contact with a case in the last 14 days: suspect COVID-19, mask, keep apart from others and arrange a test. With shortness of breath, measure oxygen saturation and refer urgently if it is low. With a blocked nose it is often a cold or an allergy. After a head injury, or with a drooping face, it needs a clinician the same day.',
    who_source: cite('COVID', 'IDSR'),
  },
  rash_face_first: {
    definition:
      'A rash that began on the face or at the hairline and then spread to the body. With fever this order is typical of measles and rubella, and, when the spots turn into blisters, of mpox and smallpox.',
    clinical_signs: [
      'Ask where the first spots were seen, and on which day of the fever',
      'Older, darker or merging spots on the face, and newer ones below',
      'Note whether the spots are flat or filled with fluid',
      'Children: look behind the ears, and check the vaccination card',
    ],
    differentiation:
      'Flat spots after three or four days of high fever, cough and red eyes: suspect measles, mask, isolate in a separate room, notify and list those who shared the conveyance. Fainter and faster, with nodes behind the ears: rubella. Firm blisters that reach the palms and soles, with swollen nodes: mpox, isolate and notify. The same without swollen nodes in a very ill traveller: exclude smallpox and call the national level at once.',
    who_source: cite('VPD', 'MPOX', 'IDSR'),
  },
  painful_rash: {
    definition:
      'Skin lesions that hurt or burn rather than itch. Pain is typical of the lesions of mpox until they crust, and of shingles. It helps to tell them from chickenpox, measles and allergic rashes.',
    clinical_signs: [
      'Tender blisters, pustules or ulcers',
      'Pain on swallowing, passing urine or passing stool, from hidden lesions',
      'Spreading redness, heat or pus suggests a bacterial infection',
      'Children: cry when touched or dressed',
    ],
    differentiation:
      'With fever, swollen nodes, or close or sexual contact with a case in the last 21 days: suspect mpox, cover the lesions, isolate and notify. In a band on one side of the body: shingles, cover it, and refer urgently when it is near the eye. Pain far worse than the skin looks, with fever: a deep infection, an emergency. Peeling skin and mouth sores after a new medicine: a severe drug reaction, an emergency.',
    who_source: cite('MPOX', 'IMAI'),
  },
  retroauricular_lymph_nodes: {
    definition:
      'Swollen glands behind the ears, often also at the back of the head and neck. With mild fever and a fine rash they are the most characteristic sign of rubella, and may appear up to a week before the rash.',
    clinical_signs: [
      'Small, tender lumps on the bone behind both ears',
      'More of them along the back of the neck',
      'Joint pain, mostly in women',
      'Children: often hardly ill; check the scalp for sores or lice',
    ],
    differentiation:
      'With fever and a rash: suspect rubella, mask, keep apart and report it for testing together with measles. Rubella in early pregnancy can gravely harm the child, so refer a pregnant traveller or contact promptly. With high fever, cough and red eyes, measles is likelier. A red, painful swelling on one side that pushes the ear forward is mastoiditis and needs urgent referral.',
    who_source: cite('VPD', 'IDSR', 'IMCI'),
  },
  bleeding_gums_or_nose: {
    definition:
      'Bleeding from the gums or nose without injury. With acute fever it is a bleeding sign of the IDSR acute haemorrhagic fever syndrome, and it is one of the warning signs of dengue.',
    clinical_signs: [
      'Blood oozing along the gums, or crusts on the lips and teeth',
      'A nosebleed that returns or does not stop with pressure',
      'Look for bruises, purple spots and black stools',
      'Children: swallowed blood may be vomited later',
    ],
    differentiation:
      'With fever, handle as a viral haemorrhagic fever: use full protective equipment, isolate and notify at once. After a tick bite or slaughtering it points to Crimean-Congo fever; with jaundice to yellow fever; with abdominal pain as the fever falls to severe dengue. Without fever or exposure, dry cabin air, gum disease and blood-thinning medicine are common causes; after a snakebite it is an emergency.',
    who_source: cite('IDSR', 'VHF', 'DENGUE'),
  },
  bloody_sputum: {
    definition:
      'Coughing up blood or blood-stained sputum. With sudden fever it is a key sign of pneumonic plague, with a long cough of tuberculosis, and it counts as a bleeding sign of the acute haemorrhagic fever syndrome.',
    clinical_signs: [
      'Red streaks, rusty sputum or frothy blood brought up by coughing',
      'Check that it does not come from the nose, gums or stomach',
      'Chest pain and fast breathing',
      'Children: swallow their sputum, so any blood is significant',
    ],
    differentiation:
      'Mask and isolate the traveller first. With sudden fever and rapid worsening after a stay in a plague area: suspect pneumonic plague, which must be treated within 24 hours of its onset; notify at once and list close contacts. With weeks of cough, night sweats and weight loss: refer for tuberculosis testing. With bleeding elsewhere: viral haemorrhagic fever. Much blood, or sudden breathlessness after a long journey, is an emergency.',
    who_source: cite('PLAGUE', 'TB', 'IDSR'),
  },
  seizures: {
    definition:
      'Fits of stiffening or jerking, usually with loss of consciousness. They are an emergency sign, and with fever they count towards the definitions of meningitis, acute encephalitis and severe malaria.',
    clinical_signs: [
      'Rhythmic jerking or stiffening that holding does not stop',
      'A bitten tongue, wet clothes and drowsiness afterwards',
      'Note how long it lasts, and ask about epilepsy and pregnancy',
      'Children: may only twitch or stare; any convulsion is a general danger sign',
    ],
    differentiation:
      'Protect from injury, put nothing in the mouth, turn the traveller on the side afterwards and check blood sugar. With fever: cerebral malaria, meningitis or encephalitis, refer as an emergency. With bleeding or exposure in an outbreak area: viral haemorrhagic fever, use full protective equipment and notify at once. Spasms while awake suggest tetanus or rabies. A fit of more than five minutes, repeated fits, or one in pregnancy or soon after birth is an emergency even without fever.',
    who_source: cite('BEC', 'IMCI', 'MALARIA', 'MENINGITIS'),
  },
}
