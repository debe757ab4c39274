import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { afterPaint } from '../../foundation/afterPaint';
import { isTextField } from '../../foundation/inputGuard/writing';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { probeZedavCs } from '../account/probeZedavCs';
import { meetingDeselected, transcriptDrawerToggled, transcriptFocusCleared } from '../aiNotepadSlice';
import { noteStatusChipKind } from '../controls/NoteStatusChip';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectIsGoneFromList } from '../list/selectIsGoneFromList';
import { loadAudioOverviewAsync } from '../media/audioOverview';
import { writeNoteCopy } from '../notesCache/noteCopies';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { openMeeting } from '../opening/openMeeting';
import { subscribeMeetingChannelAsync, unsubscribeMeetingChannelAsync } from '../realtime/meetingChannel';
import type { NotepadMeeting } from '../records/meetingRecords';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import { isAiNote } from './headerMenuItems';

/** Milliseconds between two reloads while the AI writes the note, in case a push event was missed. */
const PROCESSING_RELOAD_MS = 60_000;

/** Returns the open note. Loads it and keeps it up to date while it is shown. */
export function useShownMeeting(): NotepadMeeting | null {
  const dispatch: AppDispatch = useDispatch();
  const meeting = useSelector(selectShownMeeting);
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  const isGone = useSelector(selectIsGoneFromList);
  const status = meeting?.status;
  /** Null for a note that the server doesn't know yet. */
  const serverId = meeting && !isLocalNoteId(meeting.id) ? String(meeting.id) : null;

  useEffect(() => {
    if (!serverId || !sessionId) return undefined;
    void dispatch(subscribeMeetingChannelAsync(serverId));
    return () => {
      void dispatch(writeNoteCopy(serverId));
      void dispatch(unsubscribeMeetingChannelAsync(serverId));
    };
  }, [dispatch, serverId, sessionId]);

  useEffect(() => {
    if (!serverId || !sessionId) return undefined;
    // Starts loading after the first paint, so that the stored copy of the note appears without delay.
    return afterPaint(() => {
      void dispatch(openMeeting(sessionId, serverId));
      void dispatch(loadAudioOverviewAsync(serverId));
      void dispatch(probeZedavCs());
    });
  }, [dispatch, serverId, sessionId]);

  // Others may have changed the note during the outage, and parts of it may not have been loaded.
  useRetryAfterOutage(() => {
    if (serverId && sessionId) void dispatch(openMeeting(sessionId, serverId));
  });

  const seen = useRef({ serverId, status });
  useEffect(() => {
    const before = seen.current;
    seen.current = { serverId, status };
    if (!serverId || !sessionId || before.serverId !== serverId || before.status === status) return;
    const kind = noteStatusChipKind(status);
    if (kind === 'ready' || kind === 'attention') void dispatch(openMeeting(sessionId, serverId));
  }, [dispatch, serverId, sessionId, status]);

  useEffect(() => {
    if (!serverId || !sessionId || status !== 'processing') return undefined;
    const timer = setInterval(() => void dispatch(loadMeetingAsync(sessionId, serverId)), PROCESSING_RELOAD_MS);
    return () => clearInterval(timer);
  }, [dispatch, serverId, sessionId, status]);

  const isLineAsked = useSelector(
    ({ aiNotepad: { transcriptFocus } }: RootState) =>
      transcriptFocus !== null && String(transcriptFocus.meetingId) === String(meeting?.id),
  );
  const hasTranscript = meeting !== null && isAiNote(meeting);
  useEffect(() => {
    if (!isLineAsked) return;
    // Opens the transcript when the user wants to see one of its lines. Typed notes have no transcript.
    dispatch(hasTranscript ? transcriptDrawerToggled(true) : transcriptFocusCleared());
  }, [dispatch, isLineAsked, hasTranscript]);

  const isShown = meeting !== null;
  useEffect(() => {
    // On a slow network, the new list can arrive when the user is already typing in the note again, or in the AI chat
    // beside it. The note then stays open.
    const { activeElement } = document;
    const isUserInText = isTextField(activeElement) && activeElement?.closest('article');
    if (isGone && !(isShown && isUserInText)) dispatch(meetingDeselected());
  }, [dispatch, isGone, isShown]);
  return meeting;
}
