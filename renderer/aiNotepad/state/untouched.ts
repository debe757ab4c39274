import { isDraft, original } from '@reduxjs/toolkit';

/**
 * A list as it was before the action. Reading or moving thousands of rows through the draft takes many times longer, so
 * long lists are replaced, not changed in place.
 */
export const untouched = <List extends object>(list: List): List =>
  isDraft(list) ? (original(list as never) as unknown as List) : list;
