import type { ExposureRecord } from '../exposureRecord'

/** Animals that the traveller touched or was bitten by, and what the traveller ate and drank. */
export const ANIMALS_AND_FOOD: ExposureRecord[] = [
  {
    code: 'ANIMAL_LIVESTOCK_DOMESTIC',
    label: 'Contact with livestock, poultry, or domestic animals',
    description:
      'Touched, fed, milked or slaughtered cattle, sheep, goats, pigs, camels, poultry or pets, drank their raw milk, or was at a farm or live-animal market, within the last 21 days. Animals that were ill, died or lost their young matter most.',
    category: 'animal_zoonotic',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: [
      'livestock_raw_dairy_abattoir',
      'animal_bite_or_wildlife_contact',
      'flood_livestock_exposure',
      'camel_exposure_or_mideast_healthcare',
      'poultry_or_live_bird_exposure',
    ],
    priority_diseases: [
      'brucellosis',
      'rift_valley_fever',
      'cchf',
      'anthrax_cutaneous',
      'mers',
      'leptospirosis',
      'influenza_new_subtype_zoonotic',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, Rift Valley fever, anthrax and human brucellosis; WHO fact sheet on avian and other zoonotic influenza',
    requires_details: true,
    screening_questions: [
      'Which animals were they, and where and when were you with them?',
      'Were any of them ill, or did any die or lose their young?',
      'Did you slaughter, skin or milk an animal, help at a birth, or drink raw milk?',
      'Did you handle poultry or dead birds, or visit a live-bird market?',
      'Were you near camels, or in the Arabian Peninsula?',
      'Had there been heavy rain or floods where the animals were?',
    ],
    critical_flag: true,
    critical_message:
      'Poultry contact + severe respiratory illness = IMMEDIATE IHR notification (H5N1 risk). Camel contact in Arabian Peninsula = MERS risk.',
    who_info_modal: {
      definition:
        'Germs of farm animals reach people through blood, birth fluids, raw milk and meat, hides, and the dust of stables and markets. Healthy-looking animals can carry them.',
      clinical_signs:
        'Fever with bleeding or jaundice: Rift Valley or Crimean-Congo haemorrhagic fever. Black, painless sore: anthrax. Fever that comes and goes with sweats and aching joints: brucellosis. Pneumonia after contact with birds or camels: zoonotic influenza or MERS.',
      differentiation:
        'Ask what happened to the animals: sudden deaths point to anthrax, many lost young after rain to Rift Valley fever, dead poultry to avian influenza. Share the answer with the veterinary service.',
      who_source:
        'WHO fact sheets on Rift Valley fever, on avian and other zoonotic influenza, and on brucellosis',
    },
  },
  {
    code: 'ANIMAL_EXPOSURE_WILDLIFE',
    label: 'Contact with wildlife, wild animals, bushmeat, or bats',
    description:
      'Hunted, touched, butchered or ate wild animals such as monkeys, antelopes, rodents or bats, or entered a cave or mine where bats live, within the last 21 days. Animals found dead count as well.',
    category: 'animal_zoonotic',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: [
      'animal_bite_or_wildlife_contact',
      'bat_cave_mine_exposure',
      'rodent_exposure',
      'flea_or_rodent_exposure',
    ],
    priority_diseases: [
      'ebola_virus_disease',
      'marburg_virus_disease',
      'nipah_virus',
      'hantavirus',
      'rabies',
      'mpox',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, acute haemorrhagic fevers; WHO fact sheet on Marburg virus disease',
    requires_details: true,
    screening_questions: [
      'Which animal was it, and was it alive, ill or found dead?',
      'Did you hunt, skin, cut up or cook it, or eat it undercooked?',
      'Were you in a cave, a mine or a building where bats live?',
      'Did it bite or scratch you, or did its blood touch you?',
    ],
    who_info_modal: {
      definition:
        'Some outbreaks of Ebola and Marburg virus disease and of mpox began with one person who touched an infected wild animal, its blood or its droppings.',
      clinical_signs:
        'Sudden fever, severe headache and exhaustion within 21 days, then vomiting, diarrhoea or bleeding; or fever with swollen lymph nodes and blisters.',
      differentiation:
        'Fruit bats in caves and mines point to Marburg, dead monkeys and antelopes to Ebola, squirrels and other rodents to mpox. Any contact with a bat also calls for a rabies assessment.',
      who_source: 'WHO fact sheets on Ebola disease, Marburg virus disease and mpox',
    },
  },
  {
    code: 'ANIMAL_BITE_SCRATCH',
    label: 'Bite, scratch, or lick from an animal (within the past 90 days)',
    description:
      'Bitten, scratched, or licked on broken skin, eyes or mouth by a dog, cat, bat, monkey or another mammal within the last 90 days. A bite that has healed counts as well.',
    category: 'animal_zoonotic',
    risk_level: 'HIGH',
    lookback_days: 90,
    engine_codes: [
      'dog_bat_animal_bite',
      'animal_bite_or_wildlife_contact',
      'bat_cave_mine_exposure',
    ],
    priority_diseases: ['rabies', 'herpes_b_virus', 'mpox'],
    who_ihr_ref:
      'IHR (2005) Article 31; WHO AFRO IDSR 2021, human rabies; WHO position paper on rabies vaccines, 2018',
    requires_details: true,
    screening_questions: [
      'Which animal was it, and where and when did it happen?',
      'Was it a stray, did it look ill, or did it attack without a reason?',
      'Is it still alive, and can somebody watch it for 10 days?',
      'Did you wash the wound with soap and running water for 15 minutes?',
      'Were you vaccinated against rabies before or since, and do you have the card?',
    ],
    critical_flag: true,
    critical_message:
      'ANY animal bite in a rabies-endemic country requires PEP assessment — even if vaccinated. Ask for vaccination card.',
    who_info_modal: {
      definition:
        'Rabies passes through saliva into broken skin, eyes or mouth. It can be prevented after the bite, and almost never survived once symptoms begin.',
      clinical_signs:
        'Tingling, itching or pain at the old wound, then fever, fear of water or of moving air, agitation, confusion or paralysis.',
      differentiation:
        'Lick on healthy skin: no treatment. Scratch without bleeding: vaccine. Bite through the skin, saliva on broken skin, eyes or mouth, or any direct contact with a bat: vaccine and immunoglobulin.',
      who_source: 'WHO position paper on rabies vaccines, 2018',
    },
  },
  {
    code: 'RODENT_EXPOSURE',
    label: 'Contact with rodents, rodent droppings, or contaminated surfaces',
    description:
      'Touched, trapped or was bitten by rats or mice, or slept, ate or cleaned where they leave droppings and urine, within the last 14 days. Uncovered grain and leftovers that they reached count as well.',
    category: 'animal_zoonotic',
    risk_level: 'MODERATE',
    lookback_days: 14,
    engine_codes: ['rodent_exposure', 'flea_or_rodent_exposure', 'flood_livestock_exposure'],
    priority_diseases: [
      'hantavirus',
      'leptospirosis',
      'lassa_fever',
      'plague',
      'rickettsia_scrub_typhus',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, Lassa fever and plague; WHO fact sheet on Lassa fever',
    requires_details: true,
    screening_questions: [
      'Did you see rats, mice or their droppings where you slept, ate or worked?',
      'Did you catch, touch or eat any of them, or clean up after them?',
      'Have many rats died where you come from?',
      'Did you wade through flood water, or work in fields, sewers or grain stores?',
    ],
  },
  {
    code: 'UNSAFE_FOOD_WATER',
    label: 'Consumption of potentially contaminated food or water',
    description:
      'Drank water that was neither boiled, treated nor bottled, or ate raw, undercooked or uncovered food, within the last 14 days. Ice and unpeeled fruit count as well.',
    category: 'food_water',
    risk_level: 'MODERATE',
    lookback_days: 14,
    engine_codes: ['unsafe_water', 'contaminated_food_or_water'],
    priority_diseases: [
      'cholera',
      'typhoid_fever',
      'hepatitis_a',
      'hepatitis_e',
      'shigellosis_dysentery',
      'awd_non_cholera',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, cholera and typhoid fever; WHO Five keys to safer food',
    requires_details: false,
    screening_questions: [
      'Where does the water come from that you drank, and was it boiled or treated?',
      'What did you eat in the last 3 days that was raw, cold or sold on the street?',
      'Did others who ate or drank the same fall ill?',
    ],
  },
  {
    code: 'RAW_MEAT_BLOOD',
    label: 'Consumption of raw or undercooked meat, blood, or organ meat',
    description:
      'Ate raw or undercooked meat or organs, or drank blood, within the last 21 days. Meat of an animal that was ill or found dead counts even when it was cooked, since cutting it up is a risk of its own.',
    category: 'food_water',
    risk_level: 'HIGH',
    lookback_days: 21,
    engine_codes: [
      'livestock_raw_dairy_abattoir',
      'contaminated_food_or_water',
      'animal_bite_or_wildlife_contact',
    ],
    priority_diseases: [
      'brucellosis',
      'anthrax_cutaneous',
      'rift_valley_fever',
      'cchf',
      'hepatitis_e',
    ],
    who_ihr_ref:
      'IHR (2005) Annex 2; WHO AFRO IDSR 2021, anthrax and human brucellosis; WHO Five keys to safer food',
    requires_details: true,
    screening_questions: [
      'Which animal did the meat, organs or blood come from, and when did you eat it?',
      'Was the animal healthy when it was slaughtered, or was it ill or found dead?',
      'Who else ate from it or cut it up, and is anybody ill?',
    ],
  },
]
