import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { hideToast, showToast, type ToastKind } from '../../foundation/utils/showToast';
import { refreshHomePart } from '../../home/loadHomePart';
import { type AppRequestError, toAppRequestError } from '../../server/appRequest';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { isMissing, isNotGiven } from '../../server/isNotGiven';
import { isRefused } from '../../server/lostResponses/fateOf';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import type { CalendarModel } from '../calendarModel';
import type { CalendarEventRow } from '../calendarSchemas';
import {
  cancelCalendarEvent,
  fetchCalendarEventDetail,
  fetchPendingInvites,
  replyToCalendarEvent,
  saveCalendarDefaultView,
} from '../calendarService';
import type { Respond } from '../event/CalendarEventDetails';
import type { CalendarPerson, EventDraft, ProposedEvent } from '../event/eventDraft';
import { draftOfDetail, draftOfProposal, eventDraftError } from '../event/eventDraftRules';
import { loadCalendarAsync } from '../loadCalendarAsync';
import { asObjectList, asText } from '../looseFields';
import { closedDrawer, type DrawerState, emptyDrawer, goneEvent, hasWords, isUnsaved } from './drawerState';
import { EventSaving } from './EventSaving';
import { RepeatedKey } from './RepeatedKey';
import { isConflict, useCalendarChanges } from './useCalendarChanges';
import { useKeptEventDraft } from './useKeptEventDraft';

const NOTICE_MS = 5000;
const LETTER_MS = 80;

/** Shows a toast, which stays longer if the text is long. */
function tell(words: string, kind: ToastKind): void {
  showToast(words, kind, { autoClose: NOTICE_MS + words.length * LETTER_MS, closeLabel: 'calendar_dismiss_notice' });
}

/** Shows the server's warning or, if there is none, the success message with the translation key `done`. */
const tellDone = (warning: string, done: string) =>
  tell(warning || translator.__(done), warning ? 'warning' : 'success');

export type CalendarDrawerModel = ReturnType<typeof useCalendarDrawer>;

export function useCalendarDrawer(active: boolean, { config, zone, view }: CalendarModel, reloadRanges: () => void) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const [state, setState] = useState(emptyDrawer);
  const present = useRef(state);
  present.current = state;
  const patch = (part: Partial<DrawerState>) => setState((current) => ({ ...current, ...part }));
  const { busy, isChanging, runCalendarMutation } = useCalendarChanges();
  const body = useRef<HTMLDivElement>(null);
  const listScroll = useRef(0);
  /** Sequence number of the latest `read`. Increasing it makes the drawer ignore the responses to all earlier ones. */
  const latest = useRef(0);
  const saving = useRef(new EventSaving());
  const replyKeys = useRef(new RepeatedKey());
  /** ID of the toast that reports a failed change after the user has left the calendar. */
  const failureToast = useRef('');
  /**
   * Identifies an event that the server may have cancelled although the request has failed, for example after a lost
   * response.
   */
  const unconfirmedCancel = useRef('');

  const token = () => getState().auth.sessionId;
  const isOnline = () => getState().navigation.isOnline;
  const refreshAll = () => {
    void dispatch(loadCalendarAsync());
    reloadRanges();
  };

  /** The schedule on the home page shows the same events, so it is reloaded too. */
  const refreshEvents = () => {
    reloadRanges();
    dispatch(refreshHomePart('schedule'));
  };

  const { mode } = state;
  useLayoutEffect(() => {
    if (body.current) body.current.scrollTop = mode === 'invites' || mode === 'day' ? listScroll.current : 0;
  }, [mode]);

  function close(): void {
    latest.current += 1;
    patch(closedDrawer);
  }

  function leaveGoneEvent(): void {
    latest.current += 1;
    patch(goneEvent);
    tell(translator.__('calendar_event_gone'), 'info');
    refreshAll();
  }

  /** Loads data for the drawer. Only the response to the latest request is used. */
  async function read<Result>(
    request: Promise<Result>,
    onDone: (result: Result) => void,
    onFailed: (failure: AppRequestError) => void,
  ): Promise<void> {
    latest.current += 1;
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

  const hasSourceOf = (row: CalendarEventRow): boolean => Boolean(config?.sources.some(({ id }) => id === row.source));

  function openCalendarEvent(row: CalendarEventRow): void {
    if (!hasSourceOf(row)) return;
    const isFromList = mode === 'invites' || mode === 'day';
    if (isFromList) listScroll.current = body.current?.scrollTop ?? 0;
    const isFromEvent = mode === 'detail' || mode === 'edit' || mode === 'new';
    const { event_id: eventId, occurrence_id: occurrenceId } = row;
    setState((current) => ({
      ...current,
      ...closedDrawer,
      mode: 'detail',
      back: isFromList ? mode : isFromEvent ? current.back : null,
      row,
      detail: null,
      opening: current.opening + 1,
      loading: Boolean(eventId),
    }));
    if (!eventId) {
      latest.current += 1;
      return;
    }
    void read(
      fetchCalendarEventDetail(token(), eventId, occurrenceId || null),
      (detail) => patch({ detail, loading: false }),
      (failure) => {
        if (isNotGiven(failure)) leaveGoneEvent();
        else patch({ error: failure.message, loading: false });
      },
    );
  }

  function openPendingInvites(cursor = '', keepScroll = false): void {
    if (!config?.pending_invites_enabled) return;
    if (!cursor && !keepScroll) listScroll.current = 0;
    patch({ mode: 'invites', loading: true, error: null });
    void read(
      fetchPendingInvites(token(), cursor),
      (page: Payload) =>
        setState((current) => ({
          ...current,
          loading: false,
          hasReplied: false,
          invites: {
            rows: [...(cursor ? (current.invites?.rows ?? []) : []), ...asObjectList(page.rows)],
            nextCursor: asText(page.next_cursor),
          },
        })),
      ({ message }) => patch({ error: message, loading: false }),
    );
  }

  function edit(draft: EventDraft, part: Partial<DrawerState>): void {
    latest.current += 1;
    saving.current = new EventSaving();
    setState((current) => ({
      ...current,
      ...closedDrawer,
      draft,
      untouched: draft,
      chosen: [],
      opening: current.opening + 1,
      ...part,
    }));
  }

  function openNewEvent(event: ProposedEvent): void {
    if (!config?.can_create || !isOnline()) return;
    edit(draftOfProposal(event, config.visibility[0] ?? 'public', zone), { mode: 'new', detail: null, back: null });
  }

  function startEventEdit(): void {
    const { detail } = state;
    if (detail?.can_edit && isOnline()) edit(draftOfDetail(detail, zone), { mode: 'edit' });
  }

  function pick(person: CalendarPerson): void {
    setState((current) => {
      const { draft, chosen } = current;
      if (!draft) return current;
      const isChosen = draft.inviteeIds.includes(person.id);
      const others = chosen.filter(({ id }) => id !== person.id);
      const people = isChosen ? others : [...others, person];
      return { ...current, chosen: people, draft: { ...draft, inviteeIds: people.map(({ id }) => id) } };
    });
  }

  /** Keeps what the user has written, even if the event no longer exists, because they may need the text elsewhere. */
  function onChangeFailed(failure: AppRequestError, isOfEvent: boolean): void {
    const isGone = isOfEvent && isNotGiven(failure);
    if (isGone && !hasWords(present.current)) {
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
        tellDone(warning, done);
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
        if (unconfirmedCancel.current === name && isNotGiven(error)) return null;
        unconfirmedCancel.current = isRefused(error) ? '' : name;
        throw error;
      }
    };
    change(cancel, (response) => {
      const { meeting_warning: warning } = (response ?? {}) as { meeting_warning?: unknown };
      close();
      patch({ detail: null });
      tellDone(asText(warning), 'calendar_event_cancelled');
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
        patch({ hasReplied: true });
        tellDone('', 'calendar_response_saved');
      },
    );
  };

  const saveDefaultView = () =>
    change(
      () => saveCalendarDefaultView(token(), view),
      () => tellDone('', 'calendar_default_saved'),
      false,
    );

  /** True when the calendar of the open event was removed and there are no unsaved changes. The drawer then closes. */
  const isOfLostSource =
    (mode === 'detail' || mode === 'edit') &&
    state.row !== null &&
    config !== null &&
    !hasSourceOf(state.row) &&
    !isUnsaved(state);
  const isLost = config === null || isOfLostSource;
  useEffect(() => {
    if (!isLost) return;
    latest.current += 1;
    setState(emptyDrawer);
  }, [isLost]);
  useKeptEventDraft({ isOpen: active && !isLost, drawer: state, setDrawer: setState, saving, busy });

  return {
    ...state,
    body,
    busy,
    isChanging,
    unsaved: isUnsaved(state),
    show: patch,
    close,
    forgetListScroll: () => {
      listScroll.current = 0;
    },
    openCalendarEvent,
    openPendingInvites,
    openNewEvent,
    startEventEdit,
    changeDraft: (draft: EventDraft) =>
      // Typing may have fixed the error, so its message disappears. It can't fix a conflict with somebody else's
      // change, so that message stays.
      setState((current) => ({ ...current, draft, error: current.conflict ? current.error : null })),
    pick,
    saveEventDraft,
    cancelEvent,
    respond,
    saveDefaultView,
    refreshAll,
  };
}
