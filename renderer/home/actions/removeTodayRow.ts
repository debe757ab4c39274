import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import type { HomePart } from '../homeSlice';
import { loadHomePartAsync } from '../loadHomePart';
import { rowKeysOf } from '../rules/rowKeys';
import type { ActionTools } from './todayActions';

interface RowChange<Result> {
  part: HomePart;
  rowKey: string;
  ask: () => Promise<Result>;
}

/**
 * Sends a change that removes a row. After an error, loads the list again. Returns "gone" if the response was lost and
 * the row has disappeared: either the change has succeeded, or a colleague has removed the row.
 */
export async function removeTodayRow<Result>(
  { part, rowKey, ask }: RowChange<Result>,
  { runner, dispatch, getState }: ActionTools,
  isHere: () => boolean,
): Promise<Result | 'gone'> {
  try {
    const result = await ask();
    if (isHere()) runner.rowHasLeft(rowKey);
    return result;
  } catch (failure) {
    if (!isHere()) throw failure;
    await dispatch(loadHomePartAsync(part));
    const { home } = getState();
    if (!isHere() || home[part].error !== null || rowKeysOf(home).includes(rowKey)) throw failure;
    runner.rowHasLeft(rowKey);
    if (outcomeOfChange(failure) !== 'unknown') throw failure;
    return 'gone';
  }
}
