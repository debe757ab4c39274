import type { z } from 'zod';
import { isPlainObject } from '../../../common/isRecord';

/**
 * Result of a quick check: true when the schema would accept the value unchanged, false when it would reject the value,
 * undefined when only the schema itself can tell.
 */
type Verdict = boolean | undefined;
type Check = (value: unknown) => Verdict;
type Schema = z.core.$ZodType;

const askSchema: Check = () => undefined;
const isGiven: Check = (value) => value !== undefined;
const isText: Check = (value) => typeof value === 'string';
const isNumber: Check = (value) => Number.isFinite(value);
const isFlag: Check = (value) => typeof value === 'boolean';

/** True when the object has a `__proto__` key, which the schema would drop. */
const hasPrototypeMember = (value: object) => Object.hasOwn(value, '__proto__');

function objectCheck({ shape, catchall }: z.core.$ZodObjectDef): Check {
  const names = Object.keys(shape);
  const checks = names.map((name) => checkOf(shape[name] as Schema));
  const known = new Set(names);
  const keepsOthers = catchall?._zod.def.type === 'unknown';
  return (value) => {
    if (!isPlainObject(value)) return false;
    for (let index = 0; index < names.length; index += 1) {
      const verdict = (checks[index] as Check)(value[names[index] as string]);
      if (verdict !== true) return verdict;
    }
    if (hasPrototypeMember(value)) return undefined;
    return keepsOthers || Object.keys(value).every((name) => known.has(name)) || undefined;
  };
}

function checkEach(values: readonly unknown[], check: Check): Verdict {
  for (let index = 0; index < values.length; index += 1) {
    const verdict = check(values[index]);
    if (verdict !== true) return verdict;
  }
  return true;
}

function recordCheck(member: Check): Check {
  return (value) => {
    if (!isPlainObject(value)) return false;
    return hasPrototypeMember(value) ? undefined : checkEach(Object.values(value), member);
  };
}

/**
 * Checks a union. Returns the result of the first option that doesn't reject the value, because the schema uses this
 * option.
 */
function unionCheck(options: readonly Check[]): Check {
  return (value) => {
    for (const option of options) {
      const verdict = option(value);
      if (verdict !== false) return verdict;
    }
    return false;
  };
}

function makeCheck(schema: Schema): Check {
  const { def } = (schema as z.core.$ZodTypes)._zod;
  // The quick check doesn't know the schema's additional rules. They could reject or change the value, so the schema
  // itself must run.
  if (def.checks?.length) return askSchema;
  if ('format' in def && def.format === 'safeint') return Number.isSafeInteger;
  if ('check' in def || 'coerce' in def) return askSchema;
  switch (def.type) {
    case 'string':
      return isText;
    case 'number':
      return isNumber;
    case 'boolean':
      return isFlag;
    case 'unknown':
      return isGiven;
    case 'optional': {
      const inner = checkOf(def.innerType);
      const isFilledIn = def.innerType._zod.optin === 'defaulted';
      return (value) => (value === undefined && !isFilledIn) || inner(value);
    }
    case 'nullable': {
      const inner = checkOf(def.innerType);
      return (value) => value === null || inner(value);
    }
    case 'enum':
    case 'literal': {
      const { values } = schema._zod;
      return values ? (value) => values.has(value as string) : askSchema;
    }
    case 'union':
      return def.inclusive === false ? askSchema : unionCheck(def.options.map(checkOf));
    case 'array': {
      const element = checkOf(def.element);
      return (value) => Array.isArray(value) && checkEach(value, element);
    }
    case 'record':
      return checkOf(def.keyType) === isText ? recordCheck(checkOf(def.valueType)) : askSchema;
    case 'object':
      return objectCheck(def);
    default:
      return askSchema;
  }
}

const made = new WeakMap<Schema, Check>();

function checkOf(schema: Schema): Check {
  let check = made.get(schema);
  if (!check) {
    check = makeCheck(schema);
    made.set(schema, check);
  }
  return check;
}

/**
 * Returns true when the schema would accept the value unchanged. Most responses pass this check, which is ten times as
 * fast as the schema. False means that the schema itself must run.
 */
export const fitsSchema = (schema: Schema, value: unknown): boolean => checkOf(schema)(value) === true;
