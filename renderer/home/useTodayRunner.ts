import { useCallback, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { isWithin } from '../../common/isWithin';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';
import { toAppRequestError } from '../server/appRequest';
import { homeAccountKey } from './homeAccountKey';
import { keepReason } from './rules/keptReasons';
import { selectionKey, type TodaySelection } from './todayModel';

/** No action starts during this time after rows have moved, because a second key press would hit the wrong row. */
const PAUSE_MS = 600;

export interface TodayRunner {
  busy: boolean;
  error: string | null;
  /** The result of the last action, for screen readers. */
  status: string | null;
  /** The result of a decision, shown in the open drawer. */
  notice: string | null;
  selection: TodaySelection | null;
  /** Also clears `notice` and `error`. */
  select: (selection: TodaySelection | null) => void;
  /**
   * Runs one action at a time, and none while offline. After each `await`, the step must check `isHere`, which is false
   * when the session has ended. An exception is shown as `error`.
   */
  runTodayAction: (step: (isHere: () => boolean) => Promise<void>) => Promise<void>;
  /** Sets `status`, and optionally `notice`. */
  tell: (status: string, notice?: string | null) => void;
  /** Call this when a row was replaced by another one. Keys and clicks are then ignored for a moment. */
  rowsHaveMoved: () => void;
  /** Call this when a row was removed. Closes its drawer. */
  rowHasLeft: (rowKey: string) => void;
}

/** The common state of all actions on Today. Reset with each session. */
export function useTodayRunner(): TodayRunner {
  const { getState } = useStore<RootState>();
  const [selection, setSelection] = useState<TodaySelection | null>(null);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [status, setStatus] = useState<string | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const isRunning = useRef(false);
  const movedAt = useRef(0);
  const isHeld = () => isWithin(PAUSE_MS, movedAt.current);
  const rowsHaveMoved = useCallback(() => {
    movedAt.current = Date.now();
  }, []);

  async function runTodayAction(step: (isHere: () => boolean) => Promise<void>): Promise<void> {
    if (isRunning.current || !getState().navigation.isOnline || isHeld()) return;
    const isHere = whileSignedIn(getState);
    isRunning.current = true;
    setBusy(true);
    setError(null);
    setStatus(null);
    try {
      await step(isHere);
    } catch (failure) {
      if (isHere()) setError(toAppRequestError(failure).message);
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }

  return {
    busy,
    error,
    status,
    notice,
    selection,
    select: (next) => {
      if (next && isHeld()) return;
      setSelection(next);
      setNotice(null);
      setError(null);
    },
    runTodayAction,
    tell: (text, drawerNotice = null) => {
      setStatus(text);
      if (drawerNotice) setNotice(drawerNotice);
    },
    rowsHaveMoved,
    rowHasLeft: (rowKey) => {
      keepReason(homeAccountKey(getState()), rowKey, null);
      rowsHaveMoved();
      // The user may have opened another drawer in the meantime.
      setSelection((open) => (open && selectionKey(open) === rowKey ? null : open));
    },
  };
}
