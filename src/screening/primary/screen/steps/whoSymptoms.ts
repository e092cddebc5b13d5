/** For reading only: what the officer may look up before answering. */
export const WHO_SYMPTOM_GROUPS: readonly { group: string; signs: readonly string[] }[] = [
  {
    group: 'Respiratory (ILI/SARI)',
    signs: ['Fever ≥38°C', 'Cough', 'Difficulty breathing', 'Sore throat', 'Runny nose'],
  },
  {
    group: 'Gastrointestinal (AWD)',
    signs: [
      'Vomiting',
      'Watery diarrhoea',
      'Bloody diarrhoea',
      'Abdominal pain',
      'Dehydration signs',
    ],
  },
  {
    group: 'Haemorrhagic (VHF)',
    signs: [
      'Unexplained bleeding',
      'Bloody stool',
      'Bleeding gums',
      'Blood in vomit',
      'Bruising/petechiae',
    ],
  },
  {
    group: 'Neurological',
    signs: [
      'Altered consciousness',
      'Seizures',
      'Neck stiffness',
      'Paralysis/weakness',
      'Severe headache',
    ],
  },
  {
    group: 'Skin / Mucosal',
    signs: [
      'Rash',
      'Jaundice (yellow eyes)',
      'Skin lesions/vesicles',
      'Swollen lymph nodes',
      'Conjunctivitis (red eyes)',
    ],
  },
  {
    group: 'Systemic / General',
    signs: [
      'Severe fatigue/prostration',
      'Night sweats',
      'Muscle/joint pain',
      'Significant weight loss',
      'Swelling (face/limbs)',
    ],
  },
]
