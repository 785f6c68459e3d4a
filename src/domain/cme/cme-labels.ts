/*
 * Turns the stored keys of CME topics and credit categories into the words that a user reads. The
 * maps are Records over the whole key types, so a new topic or category won't compile until it has
 * a label. The short topic labels begin as a spread of the full ones, which must stay first for
 * the later entries to win.
 */
import type { CmeCategory, CmeTopic } from '../records/cme-activity';

/** Where a topic stands alone. */
export const CME_TOPIC_LABELS: Readonly<Record<CmeTopic, string>> = {
  controlled_substances: 'Opioids & controlled substances',
  pain_management: 'Pain management',
  end_of_life: 'End-of-life care',
  implicit_bias: 'Implicit bias',
  health_equity: 'Health equity',
  ethics: 'Ethics & professionalism',
  medical_errors: 'Medical errors',
  patient_safety: 'Patient safety & risk management',
  domestic_violence: 'Domestic violence',
  human_trafficking: 'Human trafficking',
  child_abuse: 'Child abuse reporting',
  infection_control: 'Infection control',
  suicide_prevention: 'Suicide prevention',
  hiv_aids: 'HIV/AIDS',
  cultural_competency: 'Cultural competency',
  forensic_evidence: 'Forensic evidence collection',
  sbirt: 'SBIRT (screening, brief intervention, referral)',
  bioterrorism: 'Bioterrorism & weapons of mass destruction',
  dementia: 'Alzheimer’s & dementia',
  substance_use_disorder: 'Substance use disorder treatment',
};

/** In lists. */
export const CME_TOPIC_SHORT_LABELS: Readonly<Record<CmeTopic, string>> = {
  ...CME_TOPIC_LABELS,
  controlled_substances: 'Opioids',
  ethics: 'Ethics',
  patient_safety: 'Patient safety',
  forensic_evidence: 'Forensic evidence',
  sbirt: 'SBIRT',
  bioterrorism: 'Bioterrorism',
  dementia: 'Dementia',
  substance_use_disorder: 'Substance use treatment',
};

/**
 * The label doesn't decide what counts: isCategory1 accepts ama_pra_1 and aoa_1a, so aoa_1b is
 * left out although it reads "Category 1-B".
 */
export const CME_CATEGORY_LABELS: Readonly<Record<CmeCategory, string>> = {
  ama_pra_1: 'AMA PRA Category 1',
  ama_pra_2: 'AMA PRA Category 2',
  aoa_1a: 'AOA Category 1-A',
  aoa_1b: 'AOA Category 1-B',
  aoa_2: 'AOA Category 2',
  other: 'Other',
};
