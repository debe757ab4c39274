import { isDraft, original } from '@reduxjs/toolkit';

/**
 * Returns the plain list behind an Immer draft, as it was before the action. Reading thousands of rows through the
 * draft would be many times slower.
 */
export const listBeforeAction = <List extends object>(list: List): List =>
  isDraft(list) ? (original(list as never) as unknown as List) : list;
