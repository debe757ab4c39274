/*
 * Connects the recording player to the store for the note that is shown. It picks a playable URL,
 * asks for one when the note has none, and turns the player's callbacks into dispatched actions. A
 * seek passes through the store: a target is set, the player jumps to it and reports it consumed,
 * and the target goes back to null. Playback time flows the other way and decides which transcript
 * segment is active.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingAudioLoadRetried, setActiveTranscriptSegmentId, setSeekTarget } from '../aiNotepadSlice';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { loadAudioUrlAsync } from '../realtime/loadAudioUrlAsync';
import type { NotepadMeeting } from '../records/meetingRecords';
import {
  selectActiveTranscriptSegmentId,
  selectMeetingAudioFailed,
  selectMeetingAudioPurged,
  selectMeetingAudioUrl,
  selectSeekTarget,
  selectTranscriptSegments,
} from '../selectors/contentSelectors';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import { RecordingPlayer } from './RecordingPlayer';

const followTranscript =
  (meetingId: Id, seconds: number): AppThunk =>
  (dispatch, getState) => {
    let heard: { id: string; start: number } | null = null;
    // Takes the latest start that isn't after the playback position, without relying on the order
    // of the segments. With starts at 0, 4 and 9 seconds, a position of 7 selects the one at 4. Of
    // two equal starts, the later entry wins.
    for (const segment of selectTranscriptSegments(getState(), meetingId)) {
      const start = (segment.start_ms ?? 0) / 1000;
      if (start <= seconds && start >= (heard?.start ?? start)) heard = { id: segment.id, start };
    }
    const active = heard?.id ?? null;
    // Time updates arrive several times a second during playback, so the store is written only
    // when the segment changes. Before the first segment starts, the value is null.
    if (active !== selectActiveTranscriptSegmentId(getState())) dispatch(setActiveTranscriptSegmentId(active));
  };

function Player({ meeting, slim }: { meeting: NotepadMeeting; slim: boolean }) {
  const dispatch: AppDispatch = useDispatch();
  const { id, recording, duration_sec: duration } = meeting;
  const readUrl = useSelector((state: RootState) => selectMeetingAudioUrl(state, id));
  const isPurged = useSelector((state: RootState) => selectMeetingAudioPurged(state, id));
  const hasFailed = useSelector((state: RootState) => selectMeetingAudioFailed(state, id));
  const seekTarget = useSelector(selectSeekTarget);
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  const isOnline = useSelector(selectIsOnline);
  const url = recording?.url || readUrl;
  // A recorded failure stops the automatic request, so a failing server isn't asked again until
  // the user retries.
  const isWanted = !url && !isPurged && !hasFailed;
  useEffect(() => {
    if (isWanted) void dispatch(loadAudioUrlAsync(id));
  }, [dispatch, id, isWanted]);
  return (
    <RecordingPlayer
      audioUrl={url}
      isPurged={isPurged}
      loadFailed={hasFailed}
      isOnline={isOnline}
      onRetry={() => {
        // Two different failures end up here: either no URL could be loaded, or there was a URL
        // but the sound didn't play.
        if (hasFailed) dispatch(meetingAudioLoadRetried(id));
        // The URL may have expired. The reloaded note contains a new one.
        else if (sessionId) void dispatch(loadMeetingAsync(sessionId, id));
      }}
      seekTarget={seekTarget}
      fallbackDurationSec={recording?.duration_sec ?? duration}
      onTimeUpdate={(seconds) => dispatch(followTranscript(id, seconds))}
      onSeekTo={(seconds) => dispatch(setSeekTarget(seconds))}
      onSeekTargetConsumed={() => dispatch(setSeekTarget(null))}
      slim={slim}
    />
  );
}

export function MeetingRecordingPlayer({ slim = false }: { slim?: boolean }) {
  const meeting = useSelector(selectShownMeeting);
  // The key gives each note its own player, so position, mute state and errors don't carry over to
  // the next note.
  return meeting && <Player key={String(meeting.id)} meeting={meeting} slim={slim} />;
}
