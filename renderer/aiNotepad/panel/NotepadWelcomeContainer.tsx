/*
 * Supplies the welcome page with the next meeting and the action that takes notes on it.
 */
import { useSelector } from 'react-redux';
import { useMinuteClock } from '../../foundation/controls/useMinuteClock';
import type { RootState } from '../../foundation/store/store';
import { pickNextMeeting } from '../meetingAssistant/prompts/upcomingRules';
import { useTakeNotes } from '../meetingAssistant/prompts/useTakeNotes';
import { ReadyToTakeNotes } from '../meetingAssistant/readiness/ReadyToTakeNotes';
import { selectMeetingDetectionActive, selectZozuriPanelOpen } from '../selectors/captureSelectors';
import { NotepadWelcome } from './NotepadWelcome';

export function NotepadWelcomeContainer({ onNewNote }: { onNewNote: () => void }) {
  // Meetings are offered only while detection is active and the other panel is closed.
  const canOffer = useSelector(
    (state: RootState) => selectMeetingDetectionActive(state) && !selectZozuriPanelOpen(state),
  );
  const meetings = useSelector(({ aiNotepad }: RootState) => aiNotepad.upcoming.meetings);
  // The clock is switched on only when its time can matter, that is, with at least one meeting to
  // offer.
  const now = useMinuteClock(canOffer && meetings.length > 0);
  const next = canOffer ? pickNextMeeting(meetings, now) : null;
  // consentAsk comes from the same hook as takeNotes and has to be rendered below.
  const { takeNotes, consentAsk } = useTakeNotes();
  return (
    <>
      <NotepadWelcome
        next={next}
        onTakeNotes={() => next && takeNotes(next.meeting)}
        onNewNote={onNewNote}
        readiness={<ReadyToTakeNotes compact />}
      />
      {consentAsk}
    </>
  );
}
