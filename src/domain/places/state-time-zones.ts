/*
 * Gives each state the one zone to assume when nothing but the state is known, and marks the
 * states where that may be wrong. The Record type makes the compiler demand an entry for every
 * UsState and refuse any other key. It does not check the zones themselves: TimeZone is inferred
 * as a plain string, so a misspelled name compiles. The zones used here are all among
 * US_TIME_ZONES, which gives each a short label such as "Arizona" for America/Phoenix.
 */
import type { TimeZone } from './time-zones';
import type { UsState } from './us-states';

/**
 * An entry without a minority, such as IL, stands for one zone throughout the state. TN has one:
 * its zone is Central, yet a hospital in Knoxville is expected to get America/New_York, so the
 * town has to be looked at before this zone is used.
 */
type StateTimeZone = {
  /**
   * Must be a full database name, as isKnownTimeZone turns down a label such as "Central". For a
   * zone outside US_TIME_ZONES, timeZoneLabel would show the name itself.
   */
  zone: TimeZone;
  /** What keeps another time: in such a state, only the town tells the zone. */
  minority?: string;
};

/** The time zone that most of each state keeps. */
export const STATE_TIME_ZONES: Readonly<Record<UsState, StateTimeZone>> = {
  AL: { zone: 'America/Chicago' },
  AK: {
    zone: 'America/Anchorage',
    minority: 'The western Aleutians are Hawaii–Aleutian time (America/Adak).',
  },
  AZ: {
    zone: 'America/Phoenix',
    minority: 'The Navajo Nation keeps daylight saving time (America/Denver).',
  },
  AR: { zone: 'America/Chicago' },
  CA: { zone: 'America/Los_Angeles' },
  CO: { zone: 'America/Denver' },
  CT: { zone: 'America/New_York' },
  DE: { zone: 'America/New_York' },
  DC: { zone: 'America/New_York' },
  FL: {
    zone: 'America/New_York',
    minority: 'The western panhandle (Pensacola, Panama City) is Central.',
  },
  GA: { zone: 'America/New_York' },
  HI: { zone: 'Pacific/Honolulu' },
  ID: {
    zone: 'America/Denver',
    minority: 'The northern panhandle (Coeur d’Alene, Lewiston) is Pacific.',
  },
  IL: { zone: 'America/Chicago' },
  IN: {
    zone: 'America/New_York',
    minority: 'The northwest (Gary) and southwest (Evansville) corners are Central.',
  },
  IA: { zone: 'America/Chicago' },
  KS: {
    zone: 'America/Chicago',
    minority: 'Four western counties on the Colorado line are Mountain.',
  },
  KY: {
    zone: 'America/New_York',
    minority: 'The western half (Bowling Green, Paducah) is Central.',
  },
  LA: { zone: 'America/Chicago' },
  ME: { zone: 'America/New_York' },
  MD: { zone: 'America/New_York' },
  MA: { zone: 'America/New_York' },
  MI: {
    zone: 'America/New_York',
    minority: 'Four Upper Peninsula counties on the Wisconsin line are Central.',
  },
  MN: { zone: 'America/Chicago' },
  MS: { zone: 'America/Chicago' },
  MO: { zone: 'America/Chicago' },
  MT: { zone: 'America/Denver' },
  NE: {
    zone: 'America/Chicago',
    minority: 'The panhandle (Scottsbluff, North Platte west) is Mountain.',
  },
  NV: { zone: 'America/Los_Angeles', minority: 'West Wendover is Mountain.' },
  NH: { zone: 'America/New_York' },
  NJ: { zone: 'America/New_York' },
  NM: { zone: 'America/Denver' },
  NY: { zone: 'America/New_York' },
  NC: { zone: 'America/New_York' },
  ND: { zone: 'America/Chicago', minority: 'The southwest (Dickinson) is Mountain.' },
  OH: { zone: 'America/New_York' },
  OK: { zone: 'America/Chicago' },
  OR: { zone: 'America/Los_Angeles', minority: 'Most of Malheur County (Ontario) is Mountain.' },
  PA: { zone: 'America/New_York' },
  RI: { zone: 'America/New_York' },
  SC: { zone: 'America/New_York' },
  SD: { zone: 'America/Chicago', minority: 'West River (Rapid City) is Mountain.' },
  TN: { zone: 'America/Chicago', minority: 'East Tennessee (Knoxville, Chattanooga) is Eastern.' },
  TX: { zone: 'America/Chicago', minority: 'El Paso and Hudspeth counties are Mountain.' },
  UT: { zone: 'America/Denver' },
  VT: { zone: 'America/New_York' },
  VA: { zone: 'America/New_York' },
  WA: { zone: 'America/Los_Angeles' },
  WV: { zone: 'America/New_York' },
  WI: { zone: 'America/Chicago' },
  WY: { zone: 'America/Denver' },
};
