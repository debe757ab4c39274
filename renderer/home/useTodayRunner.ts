import { useCallback, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { isWithin } from '../../common/isWithin';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';
import { toAppRequestError } from '../server/appRequest';
import { homeAccountKey } from './homeAccountKey';
import { saveReason } from './rules/savedReasons';
import { selectionKey, type TodaySelection } from './todayModel';

/**
 * Milliseconds. No action starts for this long after rows have moved. Otherwise, a quick second key press would hit the
 * wrong row.
 */
const PAUSE_MS = 600;
/**
 * Milliseconds. The pause is shorter for clicks after a row has disappeared. Otherwise, every second click on "Approve"
 * would be ignored when the user decides several requests in a row.
 */
const CLICK_PAUSE_MS = 300;

const CONTROLS = 'button, input';

/** Clicks by keyboard have `detail` 0. */
const isMouseClick = (event: Event | undefined) => event instanceof MouseEvent && event.detail > 0;

export interface TodayRunner {
  busy: boolean;
  error: string | null;
  /** The result of the last action, for screen readers. */
  status: string | null;
  /** The result of the user's decision about a request. The open drawer shows it. */
  notice: string | null;
  selection: TodaySelection | null;
  /** Opens the drawer of a row. With null, closes the drawer. Also clears `notice` and `error`. */
  select: (selection: TodaySelection | null) => void;
  /**
   * Runs `step`, unless another action is running, the app is offline or a row has just disappeared. An action on a row
   * passes the row's key, and isn't run either if this row has just moved. If `isHere` returns false after an `await`,
   * the session has ended and `step` must stop. An exception in `step` is shown as `error`.
   */
  runTodayAction: (step: (isHere: () => boolean) => Promise<void>, rowKey?: string) => Promise<void>;
  /** Sets `status`, and also `notice` if it is given. */
  tell: (status: string, notice?: string | null) => void;
  /**
   * Call this when rows have moved to the places of other rows. Keys and clicks on them are then ignored for a moment,
   * because they could be meant for the other rows. Without `rowKeys`, this applies to all rows.
   */
  rowsHaveMoved: (rowKeys?: string[]) => void;
  /**
   * Call this when a part of the page has changed its height, for example because it has loaded. Mouse clicks on
   * buttons that have moved are then ignored for a moment.
   */
  pageHasMoved: (page: HTMLElement) => void;
  /** Call this when a row was removed. Closes its drawer. */
  rowHasLeft: (rowKey: string) => void;
}

/** The state that all actions of the Today panel share. It is reset at each sign-in. */
export function useTodayRunner(): TodayRunner {
  const { getState } = useStore<RootState>();
  const [selection, setSelection] = useState<TodaySelection | null>(null);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [status, setStatus] = useState<string | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const isRunning = useRef(false);
  /**
   * The time at which each row has last moved, by its key. The key '' stands for all rows. It is set when a row has
   * disappeared.
   */
  const movedAt = useRef(new Map<string, number>());
  /** The position of each button and checkbox, and the time at which it has last moved. */
  const places = useRef(new WeakMap<Element, { top: number; movedAt: number }>());
  /** True when the clicked button has just moved, so that the user may have aimed at another one. */
  const hasMoved = ({ target }: Event) => {
    const control = (target as Element).closest(CONTROLS);
    return isWithin(CLICK_PAUSE_MS, (control && places.current.get(control)?.movedAt) ?? 0);
  };
  const isHeld = (rowKey = '') => {
    const { event } = window;
    const pause = isMouseClick(event) ? CLICK_PAUSE_MS : PAUSE_MS;
    if (event && isMouseClick(event) && hasMoved(event)) return true;
    return [...movedAt.current].some(([key, at]) => isWithin(key ? PAUSE_MS : pause, at) && (!key || key === rowKey));
  };
  const rowsHaveMoved = useCallback((rowKeys = ['']) => {
    for (const key of rowKeys) movedAt.current.set(key, Date.now());
  }, []);
  const pageHasMoved = useCallback((page: HTMLElement) => {
    const start = page.getBoundingClientRect().top;
    for (const control of page.querySelectorAll(CONTROLS)) {
      const top = Math.round(control.getBoundingClientRect().top - start);
      if (places.current.get(control)?.top !== top) places.current.set(control, { top, movedAt: Date.now() });
    }
  }, []);

  async function runTodayAction(step: (isHere: () => boolean) => Promise<void>, rowKey?: string): Promise<void> {
    if (isRunning.current || !getState().navigation.isOnline || isHeld(rowKey)) return;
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
      if (next && isHeld(selectionKey(next))) return;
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
    pageHasMoved,
    rowHasLeft: (rowKey) => {
      saveReason(homeAccountKey(getState()), rowKey, null);
      rowsHaveMoved();
      // Closes the drawer only if it belongs to the removed row. The user may already have opened another row's drawer.
      setSelection((open) => (open && selectionKey(open) === rowKey ? null : open));
    },
  };
}
