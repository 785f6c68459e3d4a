export { formatCents as money } from '@/domain';
export {
  ASSIGNMENT_STATUS_META,
  CLASS_META,
  NEEDS_RECEIPT_META,
  NEEDS_REVIEW_META,
  STATUS_META,
  UNVERIFIED_SENDER_META,
  type BadgeMeta,
} from './badges';
export { dayTime, longDate, relative, shortDate, time, weekdayDate } from './dates';
export { formatNumberFrame, type NumberFormat } from './number-frame';
export { CATEGORIES, CATEGORY_META, type CategoryMeta } from './receipt-categories';
export {
  allDaySpan,
  entrySpan,
  entrySpanUnder,
  eventSpan,
  shiftSpan,
  shiftTimeSpan,
  type EntryTimes,
} from './spans';
