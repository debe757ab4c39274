import { z } from 'zod';
import { isPlainObject, isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { eachOf } from '../chatAdapters/valueRules';

// The page may not build code from text. Without this the validator would try to, and every start would report a breach
// of the content-security policy.
z.config({ jitless: true });

/*
 * Field types, built once and shared by all schemas. `optional…` may be missing, `nullish…` may be missing or null.
 */

export const text = z.string();
export const optionalText = text.optional();
export const nullishText = text.nullish();
export const textList = z.array(text);

export const number = z.number();
export const optionalNumber = number.optional();
export const nullishNumber = number.nullish();

export const flag = z.boolean();
export const optionalFlag = flag.optional();
export const nullishFlag = flag.nullish();

/** Ids and times come in both forms. */
export const numberOrText = z.union([number, text]);
export const optionalNumberOrText = numberOrText.optional();
export const nullishNumberOrText = numberOrText.nullish();

/** Holds whatever the server sends, or nothing. */
export const anything = z.unknown().optional();

export const anyRecord = z.record(text, z.unknown());
export const optionalRecord = anyRecord.optional();
export const nullishRecord = anyRecord.nullish();

/** No more digits than a number can hold. */
const WHOLE_NUMBER = /^\d{1,15}$/;
/** An id in what `readAnswer` doesn't read a second time: what is simply left out where it doesn't fit. */
export const idOfEitherForm = z.union([number, text.regex(WHOLE_NUMBER).transform(Number)]);

/** Some servers write null for what isn't there, where others leave it out, and ids as texts. */
function asUsual(answer: unknown, { issues }: z.ZodError): unknown {
  const copy = structuredClone(answer);
  for (const issue of issues) {
    const { path } = issue;
    const holder = path.slice(0, -1).reduce((inner, name) => (isRecord(inner) ? inner[String(name)] : undefined), copy);
    if (!isPlainObject(holder)) continue;
    const name = String(path.at(-1));
    const value = holder[name];
    const isNumberMeant = issue.code === 'invalid_type' && issue.expected === 'number';
    if (value === null) delete holder[name];
    else if (isNumberMeant && typeof value === 'string' && WHOLE_NUMBER.test(value)) holder[name] = Number(value);
  }
  return copy;
}

/** Reads an answer or event, also of a server of another version. */
export function readAnswer<Schema extends z.ZodType>(schema: Schema, answer: unknown) {
  const asSent = schema.safeParse(answer);
  return asSent.success ? asSent : schema.safeParse(asUsual(answer, asSent.error));
}

/** The same, where an answer of another shape is a failure. */
export function parseAnswer<Schema extends z.ZodType>(schema: Schema, answer: unknown): z.output<Schema> {
  const { data, error } = readAnswer(schema, answer);
  if (error) throw error;
  return data as z.output<Schema>;
}

/**
 * A list that people see. Each record is read alone: one that a server of another version writes differently is left out
 * and logged, and the others show. What only labels a record (a role, a kind, a source) is a text in its schema, so that
 * a new label costs nothing. What goes back to the server as a whole isn't read by this: it would go without the record.
 */
export function listOf<Schema extends z.ZodType>(record: Schema, { isMain = false } = {}) {
  const readEach = (values: unknown[], { addIssue }: z.RefinementCtx): z.output<Schema>[] => {
    let firstMisfit: z.ZodError | undefined;
    const records = eachOf(values, (value) => {
      const { data, error } = readAnswer(record, value);
      firstMisfit ??= error;
      return data ?? null;
    });
    if (firstMisfit) {
      const left = `left out ${values.length - records.length} of ${values.length} records, the first for:`;
      log.warn('[apiSchemas]', left, z.prettifyError(firstMisfit));
    }
    if (isMain && values.length > 1 && records.length === 0) addIssue('None of the records fits.');
    return records;
  };
  const none = z.null().transform((): z.output<Schema>[] => []);
  // Most lists fit as they are.
  return z.union([z.array(record), z.array(z.unknown()).transform(readEach), isMain ? z.never() : none]);
}

/**
 * The same for what an answer is about. Several of which none fits are no odd records: that is a failure, as people would take
 * an empty list for "there is nothing".
 */
export const mainListOf = <Schema extends z.ZodType>(record: Schema) => listOf(record, { isMain: true });

/** A person, place or group named inside another record. */
export const namedRecordSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
});

/** Why the server does not let the person do something. */
export const restrictionSchema = z.looseObject({
  code: optionalText,
  message: optionalText,
});

export const userPayloadSchema = z.looseObject({
  id: optionalNumberOrText,
  email: nullishText,
  name: nullishText,
  full_name: nullishText,
  first_name: nullishText,
  last_name: nullishText,
  avatar_url: nullishText,
  photo: nullishText,
  image_url: nullishText,
  user_mention: nullishText,
  user_type: nullishText,
  presence_option_id: nullishNumber,
  last_activity_at: nullishNumberOrText,
});

const optionalWholeNumber = z.int().optional();

export const paginationMetaSchema = z.looseObject({
  current_page: optionalWholeNumber,
  per_page: optionalWholeNumber,
  total_count: optionalWholeNumber,
  total_pages: optionalWholeNumber,
  has_more: optionalFlag,
});
