/*
 * Checks the exact lookup and the ranked search of emoji shortcodes against the real emoji data,
 * which both need before they return anything.
 */
import { beforeAll, expect, test } from 'vitest';
import { loadEmojiData } from './emojiData';
import { findEmojiByShortcode, searchEmojiShortcodes } from './findEmojiByShortcode';

beforeAll(loadEmojiData);

test('finds an emoji by its ID and its other names', () => {
  expect(findEmojiByShortcode('SMILE')?.native).toBe('😄');
  expect(findEmojiByShortcode('satisfied')?.id).toBe('laughing');
  // Every plain object inherits `constructor`, so this name would be found if the lookup didn't
  // check for own properties.
  for (const name of ['constructor', 'no_such_emoji', '']) expect(findEmojiByShortcode(name)).toBeUndefined();
});

test('suggests the emoji with exactly the typed name first, and at most 8 emoji', () => {
  const ids = (query: string) => searchEmojiShortcodes(query).map(({ id }) => id);
  expect(ids('smile')[0]).toBe('smile');
  expect(ids('satisfied')[0]).toBe('laughing');
  const hearts = ids('heart');
  expect(hearts[0]).toBe('heart');
  expect(hearts).toHaveLength(8);
  expect(ids('h')).toEqual([]);
  expect(ids('-1')).toEqual(['-1']);
  // A match inside an ID needs at least 3 characters. With 5, "ocket" can find "rocket".
  expect(ids('ocket')).toContain('rocket');
});

test.each(['-D', '-P', '-o', 'DD', 'PP'])('suggests no emoji for the emoticon ":%s"', (face) => {
  expect(searchEmojiShortcodes(face)).toEqual([]);
});
