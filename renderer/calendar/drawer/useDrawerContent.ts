/*
 * Holds the drawer's state and fills it with one event or with pages of invitations. Every load
 * goes through `read`, which numbers the requests, so a newer load, closing the drawer or starting
 * an edit makes older responses harmless. Refs keep what must not cause a render: the scroll
 * position of the list, the load time of the event and the newest state for callbacks. If the
 * configuration or the event's calendar disappears, the drawer is emptied.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { isWithin } from '../../../common/isWithin';
import { moveRows } from '../../foundation/inputGuard/movedRows';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { type AppRequestError, toAppRequestError } from '../../server/appRequest';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import type { CalendarModel } from '../calendarModel';
import type { CalendarEventRow } from '../calendarSchemas';
import { fetchCalendarEventDetail, fetchPendingInvites } from '../calendarService';
import { asObjectList, asText } from '../looseFields';
import { showCalendarToast } from './drawerNotices';
import {
  closedDrawer,
  type DrawerState,
  drawerWithoutEvent,
  emptyDrawer,
  hasUnsavedInput,
  isUnsaved,
} from './drawerState';

/** Milliseconds after which the open event is loaded again. */
const EVENT_LASTS_MS = 60_000;

type OnFailed = (failure: AppRequestError) => void;

export type DrawerContent = ReturnType<typeof useDrawerContent>;

/** The state of the drawer, and the functions that load an event or the invitations into it. */
export function useDrawerContent(config: CalendarModel['config'], refreshAll: () => void) {
  const { getState } = useStore<RootState>();
  const [state, setState] = useState(emptyDrawer);
  // Merges into the current state, not into that of the last render, so several patches in a row
  // all take effect.
  const patch = (part: Partial<DrawerState>) => setState((current) => ({ ...current, ...part }));
  const body = useRef<HTMLDivElement>(null);
  // Scroll position of the list, kept while an event is shown in its place.
  const listScroll = useRef(0);
  /** Time at which the open event was loaded. */
  const loadedAt = useRef(0);
  /** The latest state, for functions that run later. */
  const present = useRef(state);
  // Assigned during rendering, so a state change is visible here only after the next render.
  present.current = state;
  /** Sequence number of the latest `read`. */
  const latest = useRef(0);
  // Read for each request, so that a function from an older render still sends the current session
  // ID.
  const token = () => getState().auth.sessionId;

  const { mode } = state;
  // Runs before the browser paints, so the list doesn't visibly jump. Events and the editor start
  // at the top.
  useLayoutEffect(() => {
    if (body.current) body.current.scrollTop = mode === 'invites' || mode === 'day' ? listScroll.current : 0;
  }, [mode]);

  /** Makes the drawer ignore the responses to all earlier requests. */
  function stopLoading(): void {
    latest.current += 1;
  }

  /** Loads data for the drawer. Only the response to the latest request is used. */
  async function read<Result>(
    request: Promise<Result>,
    onDone: (result: Result) => void,
    onFailed: OnFailed,
  ): Promise<void> {
    // Takes a new number for this request. If one request has number 5 and the next has 6, the
    // response to the first finds 6 in `latest` and is dropped, whether it succeeded or failed.
    stopLoading();
    const own = latest.current;
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => latest.current === own && stillSignedIn();
    try {
      const result = await request;
      if (isWanted()) onDone(result);
    } catch (failure) {
      if (isWanted()) onFailed(toAppRequestError(failure));
    }
  }

  // Pending responses are discarded first, because a late one would otherwise write into the
  // closed drawer.
  function close(): void {
    stopLoading();
    patch(closedDrawer);
  }

  // Leaves an event that is missing or forbidden, tells the user, and reloads the calendar because
  // its entries may still include the event.
  function leaveGoneEvent(): void {
    stopLoading();
    patch(drawerWithoutEvent);
    showCalendarToast(translator.__('calendar_event_gone'), 'info');
    refreshAll();
  }

  const loadEvent = ({ event_id: id, occurrence_id: occurrenceId }: CalendarEventRow, onFailed: OnFailed) =>
    read(
      fetchCalendarEventDetail(token(), id ?? '', occurrenceId || null),
      (detail) => {
        // Set only on success. After a failed refresh the event stays due, so the next check tries
        // again.
        loadedAt.current = Date.now();
        patch({ detail, loading: false });
      },
      onFailed,
    );

  /** Loads the open event again, because somebody may have changed or cancelled it. */
  function refreshEvent(): void {
    const isDue = !isWithin(EVENT_LASTS_MS, loadedAt.current) && document.visibilityState !== 'hidden';
    if (!state.row || !isDue || !getState().navigation.isOnline) return;
    // Other failures are ignored here and the event stays visible. `present` is read when the
    // response arrives, so input written during the request also keeps the event open.
    void loadEvent(state.row, (failure) => {
      if (isMissingOrForbidden(failure) && !hasUnsavedInput(present.current)) leaveGoneEvent();
    });
  }

  const hasSourceOf = (row: CalendarEventRow): boolean => Boolean(config?.sources.some(({ id }) => id === row.source));

  // Shows the row at once and loads its details afterwards. Rows of a calendar that isn't in the
  // configuration are ignored.
  function openCalendarEvent(row: CalendarEventRow): void {
    if (!hasSourceOf(row)) return;
    const isFromList = mode === 'invites' || mode === 'day';
    // Must be read before the mode changes, because the layout effect then scrolls the shared body
    // to the top.
    if (isFromList) listScroll.current = body.current?.scrollTop ?? 0;
    // Opening one event from another keeps the way back: from `invites` to event A and on to event
    // B, `back` is still `invites`.
    const isFromEvent = mode === 'detail' || mode === 'edit' || mode === 'new';
    setState((current) => ({
      ...current,
      ...closedDrawer,
      mode: 'detail',
      back: isFromList ? mode : isFromEvent ? current.back : null,
      row,
      detail: null,
      opening: current.opening + 1,
      loading: Boolean(row.event_id),
    }));
    // There are no details to load for such a row. An earlier request must still be stopped, or
    // its event would appear under this row.
    if (!row.event_id) {
      stopLoading();
      return;
    }
    void loadEvent(row, (failure) => {
      if (isMissingOrForbidden(failure)) leaveGoneEvent();
      else patch({ error: failure.message, loading: false });
    });
  }

  // Without a cursor, the response replaces the list. With one, its rows are appended: 20 rows and
  // a page of 10 give 30.
  function openPendingInvites(cursor = '', keepScroll = false): void {
    if (!config?.pending_invites_enabled) return;
    // A fresh list starts at the top. This comes before the patch, because the layout effect reads
    // the position when the mode changes.
    if (!cursor && !keepScroll) listScroll.current = 0;
    patch({ mode: 'invites', loading: true, error: null });
    void read(
      fetchPendingInvites(token(), cursor),
      (page: Payload) =>
        moveRows(() =>
          setState((current) => ({
            ...current,
            loading: false,
            hasReplied: false,
            invites: {
              rows: [...(cursor ? (current.invites?.rows ?? []) : []), ...asObjectList(page.rows)],
              nextCursor: asText(page.next_cursor),
            },
          })),
        ),
      ({ message }) => patch({ error: message, loading: false }),
    );
  }

  // Causes no render, so the new position applies when a list is next opened.
  const forgetListScroll = () => {
    listScroll.current = 0;
  };

  /** True when the calendar of the open event was removed and there are no unsaved changes. The drawer then closes. */
  const isOfLostSource =
    (mode === 'detail' || mode === 'edit') &&
    state.row !== null &&
    config !== null &&
    !hasSourceOf(state.row) &&
    !isUnsaved(state);
  // Without a configuration the drawer is lost even if there are unsaved changes. They only matter
  // when a single calendar was removed.
  const isLost = config === null || isOfLostSource;
  useEffect(() => {
    if (!isLost) return;
    // A response that is still on its way must not fill the emptied drawer.
    latest.current += 1;
    setState(emptyDrawer);
  }, [isLost]);

  return {
    state,
    present,
    setState,
    patch,
    isLost,
    body,
    stopLoading,
    close,
    leaveGoneEvent,
    openCalendarEvent,
    refreshEvent,
    openPendingInvites,
    forgetListScroll,
  };
}
