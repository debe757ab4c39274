import type { z } from 'zod';

type Check = (value: unknown) => boolean;
type Schema = z.core.$ZodType;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const anything: Check = () => true;
const nothing: Check = () => false;
const isText: Check = (value) => typeof value === 'string';
const isNumber: Check = (value) => Number.isFinite(value);
const isFlag: Check = (value) => typeof value === 'boolean';

/** The schema would drop a member of this name. */
const hasPrototypeMember = (value: object) => Object.hasOwn(value, '__proto__');

function objectCheck({ shape, catchall }: z.core.$ZodObjectDef): Check {
  const names = Object.keys(shape);
  const checks = names.map((name) => checkOf(shape[name] as Schema));
  const fitsShape = (value: Record<string, unknown>) => {
    for (let index = 0; index < names.length; index += 1) {
      if (!(checks[index] as Check)(value[names[index] as string])) return false;
    }
    return !hasPrototypeMember(value);
  };
  if (catchall?._zod.def.type === 'unknown') return (value) => isRecord(value) && fitsShape(value);
  // What such a schema doesn't name it drops or refuses.
  const known = new Set(names);
  return (value) => isRecord(value) && fitsShape(value) && Object.keys(value).every((name) => known.has(name));
}

function arrayCheck(element: Check): Check {
  return (value) => {
    if (!Array.isArray(value)) return false;
    for (let index = 0; index < value.length; index += 1) if (!element(value[index])) return false;
    return true;
  };
}

function recordCheck(member: Check): Check {
  return (value) => isRecord(value) && !hasPrototypeMember(value) && Object.values(value).every(member);
}

function makeCheck(schema: Schema): Check {
  const { def } = (schema as z.core.$ZodTypes)._zod;
  if ('format' in def && def.format === 'safeint') return Number.isSafeInteger;
  // A further rule may also change the value.
  if (def.checks?.length || 'check' in def) return nothing;
  switch (def.type) {
    case 'string':
      return isText;
    case 'number':
      return isNumber;
    case 'boolean':
      return isFlag;
    case 'unknown':
      return anything;
    case 'optional':
    case 'nullable': {
      const inner = checkOf(def.innerType);
      const empty = def.type === 'optional' ? undefined : null;
      return (value) => value === empty || inner(value);
    }
    case 'enum': {
      const values = new Set<unknown>(Object.values(def.entries));
      return (value) => values.has(value);
    }
    case 'literal':
      return (value) => (def.values as readonly unknown[]).includes(value);
    case 'union': {
      const options = def.options.map(checkOf);
      return (value) => options.some((option) => option(value));
    }
    case 'array':
      return arrayCheck(checkOf(def.element));
    case 'record':
      return checkOf(def.keyType) === isText ? recordCheck(checkOf(def.valueType)) : nothing;
    case 'object':
      return objectCheck(def);
    default:
      return nothing;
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
 * Whether the schema would take the value and leave it as it is. Most answers do fit, and this tells it in a tenth of
 * the time: the check is made once from the schema's own description. False also stands for "ask the schema".
 */
export const fitsSchema = (schema: Schema, value: unknown): boolean => checkOf(schema)(value);
