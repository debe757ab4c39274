import type { UnknownAction } from '@reduxjs/toolkit';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';

/** One entry for each running request, with the changes to the lists since it was sent. */
const running = new Set<UnknownAction[]>();
atSessionEnd(() => running.clear());

/**
 * Changes the lists of the views. The change is repeated after each running request, because its response may be older.
 */
export const changeLists =
  (action: UnknownAction): AppThunk =>
  (dispatch) => {
    for (const changes of running) changes.push(action);
    dispatch(action);
  };

/** Call this right before a list is requested. `take` shows the response, and repeats the changes made since. */
export function beginListReading() {
  const changes: UnknownAction[] = [];
  running.add(changes);
  return {
    take:
      (loaded: UnknownAction): AppThunk =>
      (dispatch) => {
        for (const action of [loaded, ...changes]) dispatch(action);
      },
    end: () => void running.delete(changes),
  };
}
