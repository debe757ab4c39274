import { z } from 'zod';
import { isPlainObject, isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { eachOf } from '../chatAdapters/valueRules';

// Stops the validator from generating code, which the page's content security policy forbids. Otherwise every start
// would log a violation.
z.config({ jitless: true });

/*
 * Field types, created once and shared by all schemas. An `optional…` field may be missing. A `nullish…` field may be
 * missing or null.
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

/** The server sends IDs and times either as numbers or as strings. */
export const numberOrText = z.union([number, text]);
export const optionalNumberOrText = numberOrText.optional();
export const nullishNumberOrText = numberOrText.nullish();

/** Accepts every value. The field may also be missing. */
export const anything = z.unknown().optional();

export const anyRecord = z.record(text, z.unknown());
export const optionalRecord = anyRecord.optional();
export const nullishRecord = anyRecord.nullish();

/** At most 15 digits, because a longer number would lose precision. */
const WHOLE_NUMBER = /^\d{1,15}$/;
/**
 * Accepts an ID as a number or a string, and returns a number. Only needed for fields with `.catch()`, which would
 * replace a string with the default. In other fields, `safeParseResponse` converts the ID.
 */
export const idOfEitherForm = z.union([number, text.regex(WHOLE_NUMBER).transform(Number)]);

/**
 * Returns a copy of the response in the form that the schemas expect. Some servers send null instead of leaving out a
 * field, and IDs as strings.
 */
function asUsual(response: unknown, { issues }: z.ZodError): unknown {
  const copy = structuredClone(response);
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

/**
 * Checks a response or an event against a schema. If it doesn't match, converts some values and checks again, because
 * servers of other versions write these values differently.
 */
export function safeParseResponse<Schema extends z.ZodType>(schema: Schema, response: unknown) {
  const asSent = schema.safeParse(response);
  return asSent.success ? asSent : schema.safeParse(asUsual(response, asSent.error));
}

/** Like `safeParseResponse`, but throws when the response doesn't match. */
export function parseResponse<Schema extends z.ZodType>(schema: Schema, response: unknown): z.output<Schema> {
  const { data, error } = safeParseResponse(schema, response);
  if (error) throw error;
  return data as z.output<Schema>;
}

/**
 * A list that drops and logs invalid records, for example from a newer server. Don't use it for a list that is sent
 * back to the server, because the dropped records would be lost there.
 */
export function listOf<Schema extends z.ZodType>(record: Schema, { isMain = false } = {}) {
  const readEach = (values: unknown[], { addIssue }: z.RefinementCtx): z.output<Schema>[] => {
    let firstMisfit: z.ZodError | undefined;
    const records = eachOf(values, (value) => {
      const { data, error } = safeParseResponse(record, value);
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
  // First checks the whole list at once. This is faster than record by record, and most lists contain only valid
  // records.
  return z.union([z.array(record), z.array(z.unknown()).transform(readEach), isMain ? z.never() : none]);
}

/**
 * Like `listOf`, for the main list of a response. Rejects null, and a list of several records that are all invalid.
 * Otherwise, users would see an empty list and believe that nothing exists.
 */
export const mainListOf = <Schema extends z.ZodType>(record: Schema) => listOf(record, { isMain: true });

/** A person, place or group named inside another record. */
export const namedRecordSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
});

/** Why the user may not do something. */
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
