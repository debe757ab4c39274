import { useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { type AppRequestError, toAppRequestError } from '../../server/appRequest';

/** True when a change was rejected because somebody else had changed the event. */
export const isConflict = ({ code }: AppRequestError): boolean => ['stale_event', 'advanced_event'].includes(code);

interface CalendarChanges {
  busy: boolean;
  /** True while a change is being sent. Unlike `busy`, this is up to date before the next render. */
  isChanging: () => boolean;
  /**
   * Sends one change at a time, and none while offline. Ignores responses that arrive after the session has ended or
   * the user has lost access to the calendar.
   */
  runCalendarMutation: <Result>(
    request: () => Promise<Result>,
    onDone: (result: Result) => void,
    onFailed: (failure: AppRequestError) => void,
  ) => Promise<void>;
}

export function useCalendarChanges(): CalendarChanges {
  const { getState } = useStore<RootState>();
  const [busy, setBusy] = useState(false);
  const isRunning = useRef(false);

  const isReady = () =>
    selectAppAccessible('calendar')(getState()) === true && getState().calendar.config.data !== null;

  const runCalendarMutation: CalendarChanges['runCalendarMutation'] = async (request, onDone, onFailed) => {
    if (isRunning.current || !getState().navigation.isOnline) return;
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => stillSignedIn() && isReady();
    isRunning.current = true;
    setBusy(true);
    try {
      const result = await request();
      if (isWanted()) onDone(result);
    } catch (failure) {
      if (isWanted()) onFailed(toAppRequestError(failure));
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { busy, isChanging: () => isRunning.current, runCalendarMutation };
}
