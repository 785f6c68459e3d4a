// What services and screens import of the domain; the calendar engine has an index of its own.
export * from './schemas';

export * from './dates/calendar-days';
export * from './dates/format-dates';
export * from './dates/local-dates';
export * from './dates/periods';
export * from './dates/shift-labels';
export * from './money/currencies';
export * from './money/rate-book';
export * from './places/city-time-zones';
export * from './places/hospital-state';
export * from './places/hospital-time-zones';
export * from './places/locations';
export * from './places/state-time-zones';
export * from './places/time-zones';
export * from './places/us-states';
export * from './text/fold-text';
export * from './text/keywords';
export * from './text/phrases';
export * from './values/base64';
export * from './values/cents';
export * from './values/date-key';
export * from './values/hash-text';
export * from './values/id';
export * from './values/merge-by-id';
export * from './values/result';
export * from './values/timestamp';
