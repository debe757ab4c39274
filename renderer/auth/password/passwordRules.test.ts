/*
 * Checks the password rules with a minimum length of 5, including forbidden characters, a missing
 * special character and an unknown code.
 */
import { expect, it } from 'vitest';
import { passesPasswordRule } from './passwordRules';

it.each([
  ['AC', 'abcde', true],
  ['AC', 'abcd', false],
  ['AN', 'abcdef', false],
  ['AN', 'abc1£', true],
  ['AN', 'abc 1', false],
  ['ANC', 'abc1!', true],
  ['UNANC', 'Abcd1#', false],
  ['UNANC', 'Abcd1!', true],
  ['other', 'a', true],
])('the password rule %s accepts "%s": %s', (complexity, password, passes) => {
  expect(passesPasswordRule(password, complexity, 5)).toBe(passes);
});
