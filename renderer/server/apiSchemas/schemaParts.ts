import { z } from 'zod';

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
