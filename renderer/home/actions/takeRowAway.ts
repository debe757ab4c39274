import { fateOf } from '../../server/lostAnswers/fateOf';
import type { HomePart } from '../homeSlice';
import { loadHomePartAsync } from '../loadHomePart';
import { rowKeysOf } from '../rules/rowKeys';
import type { ActionTools } from './todayActions';

interface RowChange<Answer> {
  /** What lists the row. */
  part: HomePart;
  rowKey: string;
  ask: () => Promise<Answer>;
}

/**
 * Asks the server for a change that ends a row. After a failure its list is read anew before anybody is told: a row that was
 * dealt with elsewhere goes away, and so does one of which only the answer was lost. Of that one, "gone" is all that is known.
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
