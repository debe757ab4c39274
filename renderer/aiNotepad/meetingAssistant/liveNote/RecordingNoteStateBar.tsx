/*
 * Shows the note of the current recording and connects it to the store and the host. The recording
 * state, the transcription model, the note's title and a clock go into `recordingNoteValues`, and
 * `RecordingNoteView` displays the result. User actions come back as callbacks, which dispatch to
 * the store or call `platform.zozuri`. While the store has no recording note, nothing is rendered.
 */
import { useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { platform } from '../../../foundation/platform/platform';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import type { Id } from '../../../server/endpoints/pathParts';
import { transcriptDrawerToggled } from '../../aiNotepadSlice';
import { NoteEditor } from '../../editor/NoteEditor';
import {
  answerStopQuestion,
  dismissSecondCallWarning,
  stopRecording,
  togglePauseRecording,
} from '../../recording/recordingControls';
import { selectRecording, selectZozuriModel } from '../../selectors/captureSelectors';
import { selectTranscriptDrawer } from '../../selectors/contentSelectors';
import { selectMeetingById } from '../../selectors/meetingSelectors';
import { TranscriptDrawerBody } from '../../transcript/TranscriptDrawerBody';
import { retryPendingSubmitAsync } from '../handover/submitMeeting';
import { downloadTranscriptionModelAsync } from '../session/modelThunks';
import { RecordingNoteView } from './RecordingNoteView';
import { isRecordingLive, type RecordingFix, recordingNoteValues } from './recordingNoteValues';
import { useRecordingNoteKeys } from './useRecordingNoteKeys';
import { useSecondClock } from './useSecondClock';

function RecordedNote({ noteId }: { noteId: Id }) {
  const dispatch: AppDispatch = useDispatch();
  const recording = useSelector(selectRecording);
  const model = useSelector(selectZozuriModel);
  const noteTitle = useSelector((state: RootState) => selectMeetingById(state, noteId)?.title);
  const transcriptOpen = useSelector(selectTranscriptDrawer).open;
  // This is state instead of a ref, because the editor needs another render once the element
  // exists. The first render gives `NoteEditor` null. React then calls `setToolbar` with the
  // element, which changes the dependency of the memoized editor below.
  const [toolbar, setToolbar] = useState<HTMLElement | null>(null);
  const isLive = isRecordingLive(recording);
  // An open question shows a countdown, so the clock is also needed while the recording isn't
  // live.
  const now = useSecondClock(isLive || recording.question !== null);

  const onPauseToggle = () => dispatch(togglePauseRecording());
  const onStop = () => void dispatch(stopRecording());
  useRecordingNoteKeys({ isLive, onPauseToggle, onStop });

  // The empty dependency list ties this to mounting and unmounting, so the renders for the clock
  // don't message the host.
  useEffect(() => {
    platform.zozuri.tellNoteShown(true);
    return () => platform.zozuri.tellNoteShown(false);
  }, []);

  // Any value other than the two named here goes to `openCaptureSettings`, so a fix that isn't
  // about settings needs its own branch before the last one.
  function mend(fix: RecordingFix): void {
    if (fix === 'transcribe') void platform.zozuri.retryTranscription();
    else if (fix === 'download') void dispatch(downloadTranscriptionModelAsync());
    else platform.zozuri.openCaptureSettings(fix);
  }

  // This component is rendered every second, for its clock. The editor and the transcript aren't rendered again,
  // because that is slow.
  const editor = useMemo(() => <NoteEditor meetingId={noteId} externalToolbar={toolbar} />, [noteId, toolbar]);
  const drawer = useMemo(() => <TranscriptDrawerBody mode="live" meetingId={noteId} />, [noteId]);
  return (
    <RecordingNoteView
      {...recordingNoteValues({ recording, model, noteTitle, now })}
      transcriptOpen={transcriptOpen}
      onPauseToggle={onPauseToggle}
      onStop={onStop}
      onKeepRecording={() => void dispatch(answerStopQuestion(false))}
      onDismissSecondCall={() => dispatch(dismissSecondCallWarning())}
      onFix={mend}
      onRetry={() => void dispatch(retryPendingSubmitAsync())}
      onToggleTranscript={() => dispatch(transcriptDrawerToggled())}
      toolbarRef={setToolbar}
      editor={editor}
      drawer={drawer}
    />
  );
}

/** Replaces the normal view of a note from the start of its recording until the meeting is saved. */
export function RecordingNoteStateBar() {
  const { noteId } = useSelector(selectRecording);
  // Because of the key, another recording gets a new component: its toolbar state starts at null
  // again, and the host is told false, then true.
  return noteId !== null && <RecordedNote key={noteId} noteId={noteId} />;
}
