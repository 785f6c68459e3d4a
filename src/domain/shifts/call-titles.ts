import {
  normalizeText,
  tokenize,
  withoutClockTimes,
  withoutNamedDays,
} from '../calendar/detection/event-words';
import { rememberedByText } from '../values/remembered';
import { SHIFT_TYPE_POLICY, type ShiftTitle } from './shift-types';

// An hour on call may be paid a quarter of what one at work is, so that a title must say that the
// shift is call, and not merely name it.

const CALL = String.raw`(?:(?:on[ -]?)?call|back[ -]?up)\b`;
const CALL_WORD = new RegExp(String.raw`\b${CALL}`);

/** What is denied along with call: "no OB/GYN call", "no nights, weekends or call". */
const OTHERS_DENIED = String.raw`(?:(?:\w+(?: ?/ ?|[ -])){0,4}|(?:\w+,? ){2,4}n?or )`;

/** What says that a shift isn't call, between words that are one blank or hyphen apart. */
const NO_CALL = new RegExp(
  [
    // "No call", "no call or backup". "No clinic" says as little of the shift.
    String.raw`\b(?:no|not|without|w/o|w/out|excl\w*\.?)[ -](?:${OTHERS_DENIED}${CALL}(?: ?(?:/|\bn?or\b) ?${CALL})*|[a-z]+\b)`,
    // "Post-call", "post night call". "Non-trauma call" and "after hours call" are call.
    String.raw`\b(?:non|pre|post|off|after|before)[ -](?:(?:overnight|night|weekend|24[ -]?h\w*)[ -])?${CALL}`,
    String.raw`\b${CALL}[ -]free\b`,
    String.raw`\bfree (?:from|of) ${CALL}`,
    // "On call: no", and neither "Call - no backup" nor "Call no. 2".
    String.raw`\b${CALL}(?: ?[-:=?(] ?(?:no|none|off|n/a)| (?:none|off|no(?!\.? ?\d)))\b(?![ -]?[a-z])`,
    // Who is called in works, and so does who visits patients. "In-house call" is call.
    String.raw`\bcall(?:-ins?\b| in\b(?= shift|$)|[ -]back\b(?![ -]?up))`,
    String.raw`(?<!\bin[ -])\bhouse[ -]calls?\b`,
    String.raw`\b${CALL}[ -]rooms?\b`,
  ].join('|'),
  'g',
);

const { day = [], night = [], swing = [] } = SHIFT_TYPE_POLICY.titleWords;
const TIME = String.raw`(?:${[...day, ...night, ...swing].join('|')})\b`;

/** When the call is: "night call" and "call day" are no night and no day shift. */
const TIME_OF_CALL = new RegExp(
  String.raw`\b(?:${TIME}(?: ?[/&] ?| and ))?${TIME}[ -](?=(?:\w+[ -])?${CALL})|(?<=\bcall ?[-:(]? ?)${TIME}`,
  'g',
);

/** Work that is done beside call, and never on it. */
const TASK = /\b(?:clinics?|consults|office|procedures|rounding|rounds)\b/;
const WORK = new RegExp(String.raw`${TASK.source}|\b(?:ed|emergency|er|hospitalist|icu|shifts?)\b`);

/** What adds call to work, and what may as well part two kinds of either: "ICU/ED call". */
const PLUS = /[+;]|->|\b(?:plus|then|with)\b|\bincl\w*\.?/;
const JOINT = new RegExp(String.raw`${PLUS.source}|[&/|]|\band\b`);
const ENDS_JOINED = new RegExp(String.raw`(?:${JOINT.source}) ?(?:home )?$`);
/** "1st/backup call" is nothing but call. */
const ENDS_RANKED = /\b(?:1st|2nd|3rd|first|primary|second|secondary|third) ?$/;

const ENDS_BRACKET = new RegExp(String.raw`^${CALL} ?[)\]]`);
const BEFORE_PHONE = /^call:? \(?\d{3}\)?[ .-]\d{3}[ .-]\d{4}\b/;

/** A title as the rules for types read it. */
export const readTitle = rememberedByText((title: string): ShiftTitle => {
  const plain = withoutNamedDays(normalizeText(title))
    .replace(/[\u2010-\u2015\u2212]/g, '-')
    .replace(/[\s_]+/g, ' ');
  const denied = plain.match(NO_CALL) ?? [];
  const text = plain.replace(NO_CALL, ' ').trim();
  const words = tokenize(withoutClockTimes(text).replace(TIME_OF_CALL, ' '));
  // "No call, call Amy"
  const isDenied = denied.some((phrase) => phrase.includes('call'));
  const isUnsure = CALL_WORD.test(text) && (isDenied || isBesideWork(text));
  return { words, text, ...(isUnsure && { isCallBesideWork: true }) };
});

/** Whether a title that names call names other work as well. */
function isBesideWork(title: string): boolean {
  const text = title.replace(/\bw\/ ?/g, 'with ');
  const at = text.search(CALL_WORD);
  const [before, after] = [text.slice(0, at), text.slice(at)];
  const partsBefore = (joint: RegExp) => before.split(joint).slice(0, -1);
  const isOther = (part = '') => /[a-z\d]/.test(part) && !ENDS_RANKED.test(part);
  return (
    // "GI w/ weekend call"
    partsBefore(PLUS).some(isOther) ||
    // "Hospitalist/call"
    (ENDS_JOINED.test(before) && isOther(partsBefore(JOINT).at(-1))) ||
    // "ED (call Amy)", and neither "ED (call)" nor "Gen Surg (call 24h)"
    (/[([] ?(?:home )?$/.test(before) && WORK.test(before) && !ENDS_BRACKET.test(after)) ||
    // "ED - questions? Call 555-555-0100"
    BEFORE_PHONE.test(after) ||
    // "Clinic/ICU call"
    partsBefore(JOINT).some((part) => TASK.test(part)) ||
    // "Call & rounds", and not "ED call/ICU call"
    after.split(JOINT).some((part) => WORK.test(part) && !CALL_WORD.test(part))
  );
}
