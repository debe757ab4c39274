import type { UnknownAction } from '@reduxjs/toolkit';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';

/**
 * One entry for each running request for a list. Contains the changes to the lists since the request was sent, because
 * its response may lack them.
 */
const running = new Set<UnknownAction[]>();
atSessionEnd(() => running.clear());

/**
 * Changes the lists of the views. If a list is being loaded, the change is repeated after the response, which may not
 * contain it yet.
 */
export const changeLists =
  (action: UnknownAction): AppThunk =>
  (dispatch) => {
    for (const changes of running) changes.push(action);
    dispatch(action);
  };

/**
 * Call this right before a list is requested. The returned `take` shows the response, and applies the changes that were
 * made since the request.
 */
export function trackListRequest() {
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
