import { fateOf } from '../../server/lostAnswers/fateOf';
import type { HomePart } from '../homeSlice';
import { loadHomePartAsync } from '../loadHomePart';
import { rowKeysOf } from '../rules/rowKeys';
import type { ActionTools } from './todayActions';

interface RowChange<Answer> {
  /** The part of the Today panel that contains the row. */
  part: HomePart;
  rowKey: string;
  ask: () => Promise<Answer>;
}

/**
 * Sends a change that removes a row. After an error, loads the list again, because the row may have disappeared
 * nevertheless. Returns "gone" if it has disappeared after a lost response: either this change or a colleague's has
 * removed it.
 */
export async function takeRowAway<Answer>(
  { part, rowKey, ask }: RowChange<Answer>,
  { runner, dispatch, getState }: ActionTools,
  isHere: () => boolean,
): Promise<Answer | 'gone'> {
  try {
    const answer = await ask();
    if (isHere()) runner.rowHasLeft(rowKey);
    return answer;
  } catch (failure) {
    if (!isHere()) throw failure;
    await dispatch(loadHomePartAsync(part));
    const { home } = getState();
    if (!isHere() || home[part].error !== null || rowKeysOf(home).includes(rowKey)) throw failure;
    runner.rowHasLeft(rowKey);
    if (fateOf(failure) !== 'unknown') throw failure;
    return 'gone';
  }
}
