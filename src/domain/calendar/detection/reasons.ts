/*
 * Words the findings of detection as short sentences for the user. A feature id such as
 * "start:05-09" is cut at its first colon: the prefix picks the sentence, and the rest or the
 * evidence fills it in. Vetoes and learned rules are tagged records, worded by their kind. Nothing
 * is stored or changed here, and undefined means that there is no sentence to show.
 */
import type { ExtractionRule } from '../../records/extraction-rule';
import { plural } from '../../text/phrases';
import { startHoursOfType } from '../policy';
import type { FeatureEvidence } from './event-features';
import type { DetectionVeto } from './event-vetoes';
import { NUMBER_TOKEN, TIME_RANGE_TOKEN } from './event-words';

export const NO_SIGNALS_REASON = 'No signs of a shift';
export const TOO_FEW_SIGNALS_REASON = 'Too few signs of a shift';
export const LIKELY_SHIFT_REASON = 'Looks like a shift';
export const IGNORED_BY_RULE_REASON = 'You chose to ignore events like this';

/**
 * Read from the policy once, when the module loads. It serves callers of `describeFeature` that
 * pass no night hours of their own.
 */
export const NIGHT_START_HOURS: readonly number[] = startHoursOfType('night');

const AVAILABILITY_LABELS = new Map([
  ['free', 'Free'],
  ['tentative', 'Tentative'],
  ['busy', 'Busy'],
  ['oof', 'Out of office'],
  ['workingElsewhere', 'Working elsewhere'],
  ['unknown', 'Unknown'],
]);

/**
 * The keys are compared as whole texts with what follows "start:", so they must be spelled as the
 * feature ids spell them. Together they cover the day, the last one running past midnight.
 */
const START_TEXTS = new Map([
  ['05-09', 'Starts in the morning'],
  ['10-13', 'Starts late morning'],
  ['14-17', 'Starts in the afternoon'],
  ['18-22', 'Starts in the evening'],
  ['23-04', 'Starts overnight'],
]);

/** What a feature says about an event, in words for the user; nothing for one that says little. */
export function describeFeature(
  featureId: string,
  evidence: FeatureEvidence,
  nightHours: readonly number[] = NIGHT_START_HOURS,
): string | undefined {
  // Calendar ids and tokens may hold colons of their own.
  const [prefix = ''] = featureId.split(':', 1);
  // For "title:a:b" the prefix has 5 characters and the value is "a:b". An id without a colon,
  // such as "overnight", gives an empty value.
  const value = featureId.slice(prefix.length + 1);
  switch (prefix) {
    case 'kw':
      return value === 'include' ? describeKeyword(evidence) : undefined;
    case 'place':
      return describePlace(evidence);
    case 'dur':
      return describeDuration(evidence, nightHours);
    case 'hospital':
      if (value === 'none') return 'Not at one of your hospitals';
      // Without a hospital in the evidence this yields undefined, and so no reason, instead of a
      // sentence with a gap. The assignment below works alike.
      return evidence.hospital && `At ${evidence.hospital.name}, one of your hospitals`;
    case 'assignment':
      return evidence.assignment && `During your ${evidence.assignment.title} assignment`;
    case 'overnight':
      return 'Runs overnight';
    case 'allday':
      return 'All-day event';
    case 'multiday':
      return 'Spans more than a day';
    case 'series':
      return 'Repeating event';
    case 'feed':
      return 'In your schedule feed';
    case 'title':
      return describeToken('Title', value);
    case 'loc':
      return describeToken('Location', value);
    case 'start':
      return START_TEXTS.get(value);
    case 'calendar':
      return 'From this calendar';
    case 'avail': {
      // A value that the map doesn't list gives no reason, so that no raw code reaches the user.
      const label = AVAILABILITY_LABELS.get(value);
      return label && `Shown as ${label} in your calendar`;
    }
    default:
      return undefined;
  }
}

function describeKeyword({ includeKeyword }: FeatureEvidence): string | undefined {
  if (!includeKeyword) return undefined;
  const { keyword, field, isHospital } = includeKeyword;
  if (isHospital) return titleMentions(keyword);
  return field === 'title' ? `Title contains “${keyword}”` : `Notes mention “${keyword}”`;
}

function describePlace({ place }: FeatureEvidence): string | undefined {
  if (!place) return undefined;
  // A keyword tells only that the place is some hospital, so there is no name to give.
  if (place.kind === 'keyword') return 'Location looks like a hospital';
  return place.field === 'location' ? `Location matches ${place.name}` : titleMentions(place.name);
}

const titleMentions = (hospital: string) => `Title mentions ${hospital}`;

function describeToken(field: 'Title' | 'Location', token: string): string {
  // These two tokens stand for any number or time range. Quoting them would show the user a word
  // that is not in the event.
  if (token === NUMBER_TOKEN) return `${field} has a number`;
  if (token === TIME_RANGE_TOKEN) return `${field} has a time range`;
  return `${field} contains “${token}”`;
}

function describeDuration(
  { hours, overnight, startHour }: FeatureEvidence,
  nightHours: readonly number[],
): string {
  // Compared with undefined because hour 0 is a real start: a plain truth test would lose the
  // shifts that begin at midnight.
  const atNight = overnight || (startHour !== undefined && nightHours.includes(startHour));
  return `${hoursText(hours)}-hour event${atNight ? ' at night' : ''}`;
}

/** "12", "9.5" */
function hoursText(hours: number): string {
  // Rounds to a tenth and drops a trailing zero: 9.46 becomes 94.6, then 95, and reads "9.5",
  // while 12 stays "12".
  return String(Math.round(hours * 10) / 10);
}

export function describeVeto(veto: DetectionVeto): string {
  // Without a default, strict type checks report a new kind of veto that has no sentence yet.
  switch (veto.kind) {
    case 'cancelled':
      return 'Cancelled in your calendar';
    case 'calendarNotSelected':
      return 'From a calendar you did not select';
    case 'ignored':
      return 'You ignored this before';
    case 'markedFree':
      return 'Marked Free in your calendar';
    case 'excludedKeyword':
      return `Title contains “${veto.keyword}”, which is not a shift`;
    case 'durationOutOfBounds': {
      const { hours, minHours, maxHours } = veto;
      const bound =
        hours < minHours
          ? `shorter than ${hoursText(minHours)}`
          : `longer than ${hoursText(maxHours)}`;
      return `${hoursText(hours)}-hour event, ${bound} hours`;
    }
  }
}

/** Why a learned rule takes an event for a shift. */
export function positiveRuleReason({ match, hits = 1 }: ExtractionRule): string {
  // A rule without a count is worded as one accepted event. A rule for a single event has no use
  // for the count.
  switch (match.kind) {
    case 'event':
      return 'You marked this event as a shift';
    case 'series':
      return `You accepted ${plural(hits, 'event')} in this series`;
    case 'titleKey':
      return `You accepted ${plural(hits, 'event')} with this title`;
  }
}
