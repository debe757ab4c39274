import { useCallback, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { isWithin } from '../../common/isWithin';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';
import { toAppRequestError } from '../server/appRequest';
import { homeAccountKey } from './homeAccountKey';
import { keepReason } from './rules/keptReasons';
import { selectionKey, type TodaySelection } from './todayModel';

/** For so long nothing starts after the rows have moved: a key pressed again is meant for the row that was there. */
const PAUSE_MS = 600;

export interface TodayRunner {
  busy: boolean;
  /** Why the last action failed. */
  error: string | null;
  /** What the last action came to, read to those who can't see the row leave. */
  status: string | null;
  /** The same for the open drawer, after a decision that was taken there. */
  notice: string | null;
  selection: TodaySelection | null;
  /** Forgets notice and error. */
  select: (selection: TodaySelection | null) => void;
  /**
   * Runs one action at a time, and none while offline. The step asks `isHere` after each wait: the session may have ended,
   * and then nothing of the step is for anybody any more. What it throws becomes `error`.
   */
  runTodayAction: (step: (isHere: () => boolean) => Promise<void>) => Promise<void>;
  /** Says what an action came to. */
  tell: (status: string, notice?: string | null) => void;
  /** Another row stands where one was: for a moment no key or click can hit it. */
  rowsHaveMoved: () => void;
  /** The row with this key has left: its drawer closes. */
  rowHasLeft: (rowKey: string) => void;
}

/** What the actions of Today share. It begins anew with every session. */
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
      // Another drawer may have been opened by now.
      setSelection((open) => (open && selectionKey(open) === rowKey ? null : open));
    },
  };
}
