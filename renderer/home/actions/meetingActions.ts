/*
 * Builds the Today actions for meetings: answering invitations, taking notes, ticking off action
 * items and opening notes. Changes on the server run as steps of runTodayAction, and each step
 * asks `isHere` after its wait, before it touches the panel. The keys for new notes are kept in
 * the module and not in the returned actions, so they survive when the actions are built again.
 */
import { markItemDoneAsync } from '../../aiNotepad/actionItems/markItemDoneAsync';
import { openNoteInPanel } from '../../aiNotepad/opening/openNoteInPanel';
import { createMeeting } from '../../aiNotepad/service/operations/meetings';
import { calendarActions } from '../../calendar/calendarSlice';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { translator } from '../../foundation/text/translator';
import { createViewOpener } from '../../navigation/createViewOpener';
import type { Id } from '../../server/endpoints/pathParts';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { homeAccountKey } from '../homeAccountKey';
import type { ScheduleEvent } from '../homeSchemas';
import { homeService } from '../homeService';
import { homeActions } from '../homeSlice';
import { loadHomePartAsync } from '../loadHomePart';
import type { ActionTools, TodayActions } from './todayActions';

const notePath = (id: Id) => `/apps/ai-notepad/meetings/${id}`;

/**
 * Keyed by event: the idempotency key of its new note. A retry must use the same key, or the event would get two notes.
 */
const noteKeys = new Map<string, string>();
// The map lives as long as the module. Without this, keys from one session would still be used in
// the next.
atSessionEnd(() => noteKeys.clear());

function noteKeyOf(event: string): string {
  // The first call for event "e1" creates a key and stores it. A second call returns the same key,
  // until makeNote has succeeded and deleted it.
  const key = noteKeys.get(event) ?? crypto.randomUUID();
  noteKeys.set(event, key);
  return key;
}

export function meetingActions({
  runner,
  schedule,
  open,
  dispatch,
  getState,
}: ActionTools): Pick<TodayActions, 'answer' | 'takeNotes' | 'onActionDone' | 'onOpenMeeting'> {
  const { runTodayAction, tell, rowsHaveMoved } = runner;
  const token = () => getState().auth.sessionId;
  const reloadSchedule = () => dispatch(loadHomePartAsync('schedule'));

  const makeNote = ({ title, notes }: ScheduleEvent) =>
    void runTodayAction(async (isHere) => {
      if (!notes) return;
      const bringUp = createViewOpener(getState);
      const { calendar_event_id: calendarEventId, calendar_provider: calendarProvider } = notes;
      // The provider is added only when it has a value, because spreading an empty or missing
      // value adds no field.
      const making = createMeeting(token(), {
        source: 'quick_note',
        title,
        calendarEventId,
        ...(calendarProvider && { calendarProvider }),
        idempotencyKey: noteKeyOf(calendarEventId),
      });
      const { meeting } = await awaitView(making);
      // Reached only after the note was created. An error skips this line and keeps the key for
      // the next attempt. It comes before the `isHere` check, so the key is also removed when the
      // user has left in the meantime.
      noteKeys.delete(calendarEventId);
      if (!isHere()) return;
      if (meeting) bringUp(title, () => dispatch(openNoteInPanel(meeting.id, { focusNote: true })));
      // Once the schedule contains the id of the new note, takeNotes opens that note instead of
      // creating one.
      void reloadSchedule();
    });

  return {
    answer(event, state) {
      // The field `key` tells the two kinds of event apart: one has its link in `web_path`, the
      // other in `url`.
      const link = 'key' in event ? event.web_path : event.url;
      // The calendar requires a reason for a "no". So the event's own page opens, where the user can enter the reason.
      if (state === 'no' && schedule?.requireDeclineReason) {
        if (link) open(link);
        return;
      }
      const { event_id: eventId, occurrence_id: occurrenceId } = event;
      // The loose comparison stops on null and undefined but lets an id of 0 pass.
      if (eventId == null) return;
      void runTodayAction(async (isHere) => {
        try {
          const send = () => homeService.rsvp(token(), eventId, occurrenceId, state);
          await repeatUntilKnown({ tag: '[home/rsvp]', send, isWanted: isHere });
          if (isHere()) tell(translator.__('home_rsvp_saved'));
        } finally {
          // Also runs after an error, because the server may have saved the answer although the
          // response was lost. The error still reaches runTodayAction afterwards.
          if (isHere()) {
            dispatch(calendarActions.eventsChanged());
            await reloadSchedule();
            // The next invitation is now where the answered one was. Clicks are ignored for a moment, because they
            // could hit the wrong invitation.
            rowsHaveMoved();
          }
        }
      });
    },
    takeNotes(event) {
      if (!event.notes) return;
      const { meeting_id: id } = event.notes;
      if (id == null) makeNote(event);
      else open(notePath(id));
    },
    onActionDone: (item) =>
      void runTodayAction(async (isHere) => {
        await dispatch(markItemDoneAsync(item));
        if (!isHere()) return;
        // Called before the item is removed, so that clicks are already ignored when the next item
        // moves into its place.
        rowsHaveMoved();
        dispatch(homeActions.actionItemDone({ account: homeAccountKey(getState()), id: item.id }));
        tell(translator.__('home_pick_up_marked'));
      }),
    onOpenMeeting: (id) => open(notePath(id)),
  };
}
