// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it } from 'vitest';
import { z } from 'zod';
import { savedEntries } from './savedEntries';

it('keeps the latest stored texts and deletes the oldest, even if their keys are numbers', () => {
  const { read, keep, all } = savedEntries('words', z.string());
  keep('ann', '900', 'nine hundred');
  // With "900", these make 21 texts, one over the default limit. A plain object would sort its
  // numeric keys in ascending order, and so lose "21" instead of the oldest, "900".
  for (let place = 40; place > 20; place -= 1) keep('ann', String(place), `text ${place}`);
  expect([read('ann', '21'), read('ann', '40'), read('ann', '900'), all('ann').length]).toEqual([
    'text 21',
    'text 40',
    null,
    20,
  ]);
  // "900" was dropped from the storage itself, so it doesn't return when a place becomes free.
  keep('ann', '21', null);
  expect([read('ann', '21'), all('ann').length]).toEqual([null, 19]);
});
