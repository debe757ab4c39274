/*
 * Connects the strip for the next meeting to the store, the clock and the note-taking flow. A
 * candidate is picked from the stored meetings for the current minute and then held back until it
 * may appear. What is shown derives from this held meeting and not from the latest candidate, so
 * the title, the template and the buttons belong to the same meeting.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useMinuteClock } from '../../foundation/controls/useMinuteClock';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { upcomingNoteShapeChosen } from '../aiNotepadSlice';
import { loadNoteTemplates } from '../artifacts/loadNoteTemplates';
import { pickTemplateShapeForEvent } from '../meetingAssistant/prompts/pickTemplateShapeForEvent';
import { upcomingAttendeesLabel } from '../meetingAssistant/prompts/upcomingAttendeesLabel';
import { type NextMeeting, pickPromptMeeting } from '../meetingAssistant/prompts/upcomingRules';
import { useTakeNotes } from '../meetingAssistant/prompts/useTakeNotes';
import { modelStateShortLabel } from '../meetingAssistant/readiness/readinessTexts';
import {
  selectCanPromptMeeting,
  selectIsCapturingEvent,
  selectMeetingDetectionActive,
  selectNotepadPreferences,
  selectNoteTemplates,
  selectZozuriModel,
} from '../selectors/captureSelectors';
import { copyConsentMessage } from './consentMessage';
import { UpcomingMeetingStrip } from './UpcomingMeetingStrip';

/**
 * Compares only whether a meeting is offered, not which one. Two different meetings count as
 * equal, while null and a meeting don't, because it is the appearing or disappearing strip that
 * moves the notes.
 */
const areBothShown = (one: NextMeeting | null, other: NextMeeting | null) => (one === null) === (other === null);

/** Offers to take notes of the next meeting. Shown above the list of notes. */
export function UpcomingMeetingStripContainer() {
  const dispatch: AppDispatch = useDispatch();
  const isActive = useSelector(selectMeetingDetectionActive);
  // Selects only this part of the notepad's state, because other parts change with every key press in a note.
  const upcoming = useSelector(({ aiNotepad }: RootState) => aiNotepad.upcoming);
  const noteTemplates = useSelector(selectNoteTemplates);
  const preferences = useSelector(selectNotepadPreferences);
  const userId = useSelector(({ auth }: RootState) => auth.currentUserId);
  const canTakeNotes = useSelector(selectCanPromptMeeting);
  const model = useSelector(selectZozuriModel);
  const { meetings, takenEventIds } = upcoming;
  // Without active detection or any meetings there is nothing to offer, so the clock isn't needed
  // then.
  const now = useMinuteClock(isActive && meetings.length > 0);
  const latest = isActive ? pickPromptMeeting(meetings, takenEventIds, now) : null;
  // When this offer appears, the notes below it move down. It therefore waits until the mouse pointer rests. Otherwise,
  // the user could click the wrong note.
  const next = useStableRows({ latest, isStill: areBothShown });
  // Null when no meeting is shown, and also when the shown meeting has no calendar event. Such a
  // meeting can still be offered, but without a choice of templates.
  const eventId = next?.meeting.calendar_event_id ?? null;
  const takingNotes = useSelector((state: RootState) => selectIsCapturingEvent(state, eventId));
  const { takeNotes, consentAsk } = useTakeNotes();
  const isShown = next !== null;
  useEffect(() => {
    // Depends on whether the strip is shown and not on the meeting, so replacing one meeting by
    // another doesn't request the templates again.
    if (isShown) void dispatch(loadNoteTemplates());
  }, [dispatch, isShown]);
  // Must stay below the last hook, because React needs the same hooks in the same order in every
  // render.
  if (!next) return null;

  // A result with no templates is passed on as null below, which also hides the "auto" choice.
  const shape = eventId ? pickTemplateShapeForEvent({ noteTemplates, upcoming, preferences }, eventId) : null;
  return (
    <>
      <UpcomingMeetingStrip
        next={next}
        attendees={upcomingAttendeesLabel(next.meeting, userId)}
        canTakeNotes={canTakeNotes}
        takingNotes={takingNotes}
        shape={shape?.templates.length ? shape : null}
        modelProgress={modelStateShortLabel(model)}
        onTakeNotes={() => takeNotes(next.meeting)}
        onShapeChange={(chosen) => {
          if (eventId) dispatch(upcomingNoteShapeChosen({ calendarEventId: eventId, shape: chosen }));
        }}
        onCopyMessage={() => void copyConsentMessage()}
      />
      {consentAsk}
    </>
  );
}
