// The schemas and types of stored and exchanged records, and nothing else.
export { IdSchema, type Id } from './values/id';
export { TimestampSchema, type Timestamp } from './values/timestamp';
export { DateKeySchema, type DateKey } from './values/date-key';
export { CentsSchema, type Cents } from './values/cents';
