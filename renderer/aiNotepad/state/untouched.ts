import { isDraft, original } from '@reduxjs/toolkit';

/**
 * Returns a list as it was before the action. Reading or moving thousands of rows through Immer's draft is many times
 * slower, so long lists are replaced instead of being changed in place.
 */
export const untouched = <List extends object>(list: List): List =>
  isDraft(list) ? (original(list as never) as unknown as List) : list;
