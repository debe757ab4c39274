import type { UnknownAction } from '@reduxjs/toolkit';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';

/** The running readings of the views' lists, each with what has changed a list since it was asked for. */
const running = new Set<UnknownAction[]>();
atSessionEnd(() => running.clear());

/** Changes the lists of the views now, and again what a running reading brings: its answer may be older than the change. */
export const changeLists =
  (action: UnknownAction): AppThunk =>
  (dispatch) => {
    for (const changes of running) changes.push(action);
    dispatch(action);
  };

/** To be called right before a list is asked for. `take` shows the answer with what has changed since. */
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
