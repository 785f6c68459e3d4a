import { z } from 'zod';
import { isSnapshotRecord } from '../values/snapshot';

/** True when a value surely fits a schema. False says nothing: then the schema must be asked. */
export type QuickCheck = (value: unknown) => boolean;

type Schema = z.core.$ZodType;

const made = new WeakMap<Schema, QuickCheck>();

/**
 * Makes a quick check of a schema from the schema itself. Loading checks tens of thousands of
 * records, nearly all of them sound; on a phone the schema takes many times as long, as it also
 * builds a new value and notes what is wrong with the old one.
 */
export function quickCheck(schema: Schema): QuickCheck {
  let check = made.get(schema);
  if (!check) {
    check = checkOf(schema) ?? ((value) => z.safeParse(schema, value).success);
    made.set(schema, check);
  }
  return check;
}

/** Nothing for a schema that only the schema library understands. */
function checkOf(schema: Schema): QuickCheck | undefined {
  if (schema instanceof z.ZodString) return textCheck(schema);
  if (schema instanceof z.ZodNumberFormat) {
    return schema._zod.def.format === 'safeint' && !schema._zod.def.checks?.length
      ? Number.isSafeInteger
      : undefined;
  }
  if (schema._zod.def.checks?.length) return undefined;

  if (schema instanceof z.ZodNumber) return Number.isFinite;
  if (schema instanceof z.ZodBoolean) return (value) => typeof value === 'boolean';
  if (schema instanceof z.ZodNull) return (value) => value === null;
  if (schema instanceof z.ZodUnknown) return (value) => value !== undefined;
  if (schema instanceof z.ZodEnum) return oneOf(schema.options);
  if (schema instanceof z.ZodLiteral) return oneOf([...schema.values]);
  if (schema instanceof z.ZodNullable) {
    const inner = quickCheck(schema.unwrap());
    return (value) => value === null || inner(value);
  }
  if (schema instanceof z.ZodUnion) return anyOf(schema.options.map(quickCheck));
  if (schema instanceof z.ZodArray) {
    const element = quickCheck(schema.element);
    return (value) => {
      if (!Array.isArray(value)) return false;
      // A callback for each element would cost as much again as its check.
      for (let i = 0; i < value.length; i += 1) if (!element(value[i])) return false;
      return true;
    };
  }
  if (schema instanceof z.ZodObject) return objectCheck(schema);
  if (schema instanceof z.ZodRecord) return recordCheck(schema);
  return undefined;
}

function oneOf(values: readonly unknown[]): QuickCheck {
  const known = new Set(values);
  return (value) => known.has(value);
}

function anyOf(checks: readonly QuickCheck[]): QuickCheck {
  return (value) => {
    for (let i = 0; i < checks.length; i += 1) if (checks[i]!(value)) return true;
    return false;
  };
}

const isText: QuickCheck = (value) => typeof value === 'string';

/** Texts are checked most of all, so the two rules that stored texts have are known here. */
function textCheck(schema: z.ZodString): QuickCheck | undefined {
  let least = 0;
  const refinements: ((text: string) => unknown)[] = [];
  for (const rule of schema._zod.def.checks ?? []) {
    if (rule instanceof z.core.$ZodCheckMinLength) least = Math.max(least, rule._zod.def.minimum);
    else if (rule instanceof z.ZodCustom) refinements.push(rule._zod.def.fn);
    else return undefined;
  }
  const [refinement, another] = refinements;
  if (another) return undefined;
  if (!refinement) {
    return least === 0 ? isText : (value) => typeof value === 'string' && value.length >= least;
  }

  // The texts with a rule are dates and times. A record's times are often the same two.
  let last: unknown = null;
  let lastButOne: unknown = null;
  return (value) => {
    if (typeof value !== 'string') return false;
    if (value === last || value === lastButOne) return true;
    if (value.length < least || !refinement(value)) return false;
    lastButOne = last;
    last = value;
    return true;
  };
}

function objectCheck(schema: z.ZodObject): QuickCheck | undefined {
  const { catchall } = schema._zod.def;
  if (catchall && !(catchall instanceof z.ZodUnknown)) return undefined;

  const members = Object.entries(schema.shape).map(([key, member]) => {
    const optional = member instanceof z.ZodOptional && !member._zod.def.checks?.length;
    return { key, optional, check: quickCheck(optional ? member.unwrap() : member) };
  });
  return members.every(({ optional }) => optional) ? sparseCheck(members) : fullCheck(members);
}

type Member = { readonly key: string; readonly optional: boolean; readonly check: QuickCheck };

function fullCheck(members: readonly Member[]): QuickCheck {
  return (value) => {
    if (!isSnapshotRecord(value)) return false;
    for (let i = 0; i < members.length; i += 1) {
      const { key, optional, check } = members[i]!;
      const member = value[key];
      // Most members are texts, for which a call would take longer than the check.
      if (check === isText && typeof member === 'string') continue;
      if (member === undefined ? !optional : !check(member)) return false;
    }
    return true;
  };
}

/** Looks only at what the object has, which is little where nothing is required. */
function sparseCheck(members: readonly Member[]): QuickCheck {
  const checks = new Map(members.map(({ key, check }) => [key, check]));
  return (value) => {
    if (!isSnapshotRecord(value)) return false;
    for (const key in value) {
      const member = value[key];
      if (member !== undefined && checks.get(key)?.(member) === false) return false;
    }
    return true;
  };
}

function recordCheck(schema: z.ZodRecord): QuickCheck | undefined {
  const { keyType, valueType, partial } = schema._zod.def;
  // Such a record must have every key.
  if (keyType._zod.values && !partial) return undefined;

  const keyCheck = quickCheck(keyType);
  const valueCheck = quickCheck(valueType);
  return (value) =>
    isSnapshotRecord(value) &&
    Object.keys(value).every((key) => keyCheck(key) && valueCheck(value[key]));
}
