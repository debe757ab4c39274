import { type RefObject, useRef } from 'react';
import { useDispatch, useStore } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { refreshHomePart } from '../../home/loadHomePart';
import { type AppRequestError, toAppRequestError } from '../../server/appRequest';
import { isMissing, isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import type { CalendarModel } from '../calendarModel';
import { cancelCalendarEvent, replyToCalendarEvent, saveCalendarDefaultView } from '../calendarService';
import type { Respond } from '../event/CalendarEventDetails';
import { eventDraftError } from '../event/eventDraftRules';
import { asText } from '../looseFields';
import { showChangeResult } from './drawerNotices';
import { hasUnsavedInput } from './drawerState';
import type { EventSaving } from './EventSaving';
import { IdempotencyKeyCache } from './IdempotencyKeyCache';
import { isConflict, useCalendarChanges } from './useCalendarChanges';
import type { DrawerContent } from './useDrawerContent';

interface Refresh {
  reloadRanges: () => void;
  refreshAll: () => void;
}

/** The changes that the drawer sends to the server: saving and cancelling an event, and replying to an invitation. */
export function useEventActions(
  { state, present, patch, close, leaveGoneEvent, openCalendarEvent }: DrawerContent,
  saving: RefObject<EventSaving>,
  { config, view }: CalendarModel,
  { reloadRanges, refreshAll }: Refresh,
) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const { busy, isChanging, runCalendarMutation } = useCalendarChanges();
  const replyKeys = useRef(new IdempotencyKeyCache());
  /** ID of the toast that reports a failed change after the user has left the calendar. */
  const failureToast = useRef('');
  /**
   * Identifies an event that the server may have cancelled although the request has failed, for example after a lost
   * response.
   */
  const unconfirmedCancel = useRef('');
  const token = () => getState().auth.sessionId;
  const isOnline = () => getState().navigation.isOnline;

  /** The schedule on the home page shows the same events, so it is reloaded too. */
  const refreshEvents = () => {
    reloadRanges();
    dispatch(refreshHomePart('schedule'));
  };

  /** Keeps what the user has written, even if the event no longer exists, because they may need the text elsewhere. */
  function onChangeFailed(failure: AppRequestError, isOfEvent: boolean): void {
    const isGone = isOfEvent && isMissingOrForbidden(failure);
    if (isGone && !hasUnsavedInput(present.current)) {
      leaveGoneEvent();
      return;
    }
    const error = isGone && isMissing(failure) ? translator.__('calendar_event_gone') : failure.message;
    patch({ error, conflict: isConflict(failure) });
    // The user has left the calendar and would otherwise believe that the change was saved, so a toast reports the
    // error.
    if (!getState().navigation.showCalendarPanel) {
      const title = state.draft?.title ?? state.detail?.title ?? translator.__('calendar_event');
      failureToast.current = showToast(`${title}: ${error}`, 'error', { autoClose: false });
    }
    // The event is gone, or the server may have made the change despite the error, so the events are loaded again.
    if (isGone) refreshAll();
    else if (!isRefused(failure)) refreshEvents();
  }

  /**
   * Sends a change, and sends it again if the response is lost. That is safe, because a repeated change has no further
   * effect.
   */
  function change<Result>(request: () => Promise<Result>, onDone: (result: Result) => void, isOfEvent = true): void {
    if (isChanging() || !isOnline()) return;
    patch({ error: null });
    hideToast(failureToast.current);
    void runCalendarMutation(
      () => repeatUntilKnown({ tag: '[calendar/change]', send: request }),
      (result) => {
        onDone(result);
        refreshEvents();
      },
      (failure) => onChangeFailed(failure, isOfEvent),
    );
  }

  /**
   * Saves the event in the editor. Reads the latest state, because the form can call this function late, after it has
   * searched for guests.
   */
  function saveEventDraft(): void {
    const { mode, draft, detail, row } = present.current;
    const existing = mode === 'edit' ? detail : null;
    if (!draft || !config) return;
    const mayNot = !config.can_create || (mode === 'edit' && !detail?.can_edit);
    const error = mayNot ? translator.__('calendar_no_permission') : eventDraftError(draft, existing);
    if (error) {
      patch({ error });
      return;
    }
    const done = existing ? 'calendar_event_updated' : 'calendar_event_created';
    change(
      () => saving.current.save(token(), draft, existing),
      (warning) => {
        close();
        if (existing && row) openCalendarEvent(row);
        showChangeResult(warning, done);
      },
      existing !== null,
    );
  }

  function cancelEvent(): void {
    const { detail } = state;
    if (!detail) return;
    const name = JSON.stringify([detail.id, detail.occurrence_id]);
    const cancel = async () => {
      try {
        return await cancelCalendarEvent(token(), detail);
      } catch (failure) {
        const error = toAppRequestError(failure);
        // The event is gone, because an earlier attempt has cancelled it and only the response was lost. So this error
        // means success.
        if (unconfirmedCancel.current === name && isMissingOrForbidden(error)) return null;
        unconfirmedCancel.current = isRefused(error) ? '' : name;
        throw error;
      }
    };
    change(cancel, (response) => {
      const { meeting_warning: warning } = (response ?? {}) as { meeting_warning?: unknown };
      close();
      patch({ detail: null });
      showChangeResult(asText(warning), 'calendar_event_cancelled');
    });
  }

  const respond: Respond = (...reply) => {
    const { detail, row } = state;
    if (!detail || !row) return;
    const key = replyKeys.current.keyFor([detail.id, detail.occurrence_id, reply]);
    change(
      () => replyToCalendarEvent(token(), detail, ...reply, key),
      () => {
        replyKeys.current.end();
        close();
        openCalendarEvent(row);
        const { invites } = present.current;
        const rows = invites?.rows.filter(({ event_id: id }) => asText(id) !== row.event_id) ?? [];
        patch({ hasReplied: true, invites: invites && { ...invites, rows } });
        showChangeResult('', 'calendar_response_saved');
      },
    );
  };

  const saveDefaultView = () =>
    change(
      () => saveCalendarDefaultView(token(), view),
      () => showChangeResult('', 'calendar_default_saved'),
      false,
    );

  return { busy, isChanging, saveEventDraft, cancelEvent, respond, saveDefaultView };
}
