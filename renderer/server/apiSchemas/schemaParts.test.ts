/*
 * Tests the lists that drop invalid records and the repair of values in `safeParseResponse`. The
 * first test goes from a valid list, which passes unchanged and unlogged, to invalid records and
 * to null. The second shows which strings become numbers.
 */
import { expect, it, vi } from 'vitest';
import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { fitsSchema } from './fitsSchema';
import {
  idOfEitherForm,
  listOf,
  mainListOf,
  number,
  numberOrText,
  optionalText,
  safeParseResponse,
  text,
} from './schemaParts';

const person = z.looseObject({ name: text, photo: z.object({ url: optionalText }).optional() });
const schema = z.looseObject({ people: listOf(person) });

it('drops invalid records from a list and logs them', () => {
  // Silences the log and counts the warnings. The count isn't reset, so the single call expected
  // further down also covers the valid list.
  const warned = vi.spyOn(log, 'warn').mockImplementation(() => undefined);
  const ada = { name: 'Ada', age: 36 };
  const whole = { people: [ada, { name: 'Bo' }] };
  expect(fitsSchema(schema, whole)).toBe(true);
  expect(schema.parse(whole)).toEqual(whole);
  expect(warned).not.toHaveBeenCalled();

  // Deleting the null leaves the first record without its required `name`, so the repair can't
  // save it. With `null` and `'Bo'`, 3 of 4 records are dropped, in one warning.
  const odd = { people: [{ name: null }, ada, null, 'Bo'], total: 4 };
  expect(fitsSchema(schema, odd)).toBe(false);
  expect(schema.parse(odd)).toEqual({ people: [ada], total: 4 });
  expect(warned).toHaveBeenCalledExactlyOnceWith('[apiSchemas]', expect.stringContaining('3 of 4'), expect.any(String));

  // Null in a field counts as a missing value, and null instead of a list as an empty list. Only `mainListOf` rejects
  // null.
  const nulls = {
    people: [
      { name: 'Cy', photo: null },
      { name: 'Di', photo: { url: null } },
    ],
  };
  expect(schema.parse(nulls)).toEqual({ people: [{ name: 'Cy' }, { name: 'Di', photo: {} }] });
  expect(schema.parse({ people: null })).toEqual({ people: [] });
  expect(mainListOf(person).safeParse(null).success).toBe(false);

  // Any value other than a list or null is rejected.
  expect(schema.safeParse({ people: {} }).success).toBe(false);
});

it('converts a numeric string to a number only if the schema expects a number and no digit is lost', () => {
  // `.catch(null)` hides a failure of `by` from `safeParseResponse`, so this field must convert
  // its string itself.
  const made = z.object({ id: number, name: text, code: numberOrText, by: idOfEitherForm.nullish().catch(null) });
  const read = (id: unknown, by: unknown = id) => safeParseResponse(made, { id, name: '2024', code: '007', by }).data;
  expect(read('12')).toEqual({ id: 12, name: '2024', code: '007', by: 12 });
  // The last string has 17 digits, over the limit of 15. As `id`, each of these fails the whole
  // response; as `by`, it only gives null.
  for (const other of ['', ' ', '1e3', '12345678901234567']) {
    expect(read(other)).toBeUndefined();
    expect(read(1, other)?.by).toBeNull();
  }
});
