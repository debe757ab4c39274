/*
 * Shows one strip above the notes whose content follows two sources: the upload state in the store
 * and whether a call is being recorded or offered for recording. A running upload hides the call
 * button, while a refused upload shows its error alongside that button. Clicks only dispatch
 * actions or thunks, and the strip changes when the selectors return new values. Nothing here
 * holds local state, so unmounting the strip loses nothing.
 */
import { Alert, Button, Progress } from '@mantine/core';
import { AudioLines, Circle } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { uploadCancelled } from '../aiNotepadSlice';
import { openRecordingNote, recordMeetingAsync } from '../meetingAssistant/session/recordMeetingAsync';
import { selectNotepadConfig, selectShowCaptureMeeting, selectZozuriPanelOpen } from '../selectors/captureSelectors';
import styles from './CaptureBar.module.css';
import { DEFAULT_LIMIT_MB } from './noteFileTypes';
import { cancelUpload } from './uploadAudioAsync';
import { uploadErrorText } from './uploadKinds';

/** Button to record the current call. While the call is being recorded, the button opens its notes. */
function LiveMeeting({ isRecorded }: { isRecorded: boolean }) {
  // Both the button's look and its click follow `isRecorded`, so a call that is already being
  // recorded can't be started a second time from here.
  const dispatch: AppDispatch = useDispatch();
  return (
    <div className={styles.live}>
      <Button
        fullWidth
        color={isRecorded ? undefined : 'red'}
        leftSection={<Icon icon={isRecorded ? AudioLines : Circle} size={isRecorded ? 16 : 10} fill="currentColor" />}
        onClick={onSingleClick(
          () => void dispatch(isRecorded ? openRecordingNote() : recordMeetingAsync('capture-cta')),
        )}
      >
        {translator.__(isRecorded ? 'ai_notepad_open_live_note' : 'ai_notepad_capture_this_meeting')}
      </Button>
      <p>{translator.__(isRecorded ? 'ai_notepad_recording_in_progress' : 'ai_notepad_live_meeting_detected')}</p>
    </div>
  );
}

/** Shows the current call and the progress of an upload above the list of notes. Empty without a call or an upload. */
export function CaptureBar() {
  const dispatch: AppDispatch = useDispatch();
  const upload = useSelector(({ aiNotepad }: RootState) => aiNotepad.capture.upload);
  const isRecorded = useSelector(selectZozuriPanelOpen);
  const isOffered = useSelector(selectShowCaptureMeeting);
  // Falls back to the default both before the configuration exists and when it has no limit of its
  // own. The number is used only in the error text.
  const limitMb = useSelector(selectNotepadConfig)?.max_upload_size_mb ?? DEFAULT_LIMIT_MB;
  const { phase, loaded, total, reason, sourceType } = upload;
  const isUploading = phase === 'uploading';
  // Both phases end in the same alert. `uploadErrorText` picks the wording from the reason, the
  // limit and the source type.
  const isRefused = phase === 'failed' || phase === 'preflight_rejected';
  // A total of 0 gives 0 instead of NaN from a division by zero. With 3 of 8 bytes loaded, 37.5 is
  // rounded to 38.
  const pct = total > 0 ? Math.round((loaded / total) * 100) : 0;
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // each render.
  if (!isUploading && !isRefused && !isRecorded && !isOffered) return null;
  return (
    <div className={styles.bar}>
      {!isUploading && (isRecorded || isOffered) && <LiveMeeting isRecorded={isRecorded} />}
      {isRefused && (
        <Alert
          color="red"
          role="alert"
          withCloseButton
          closeButtonLabel={translator.__('close_word')}
          onClose={() => dispatch(uploadCancelled())}
        >
          {uploadErrorText(reason, limitMb, sourceType)}
        </Alert>
      )}
      {isUploading && (
        <div className={styles.upload}>
          <Progress value={pct} aria-label={translateFormat('ai_notepad_uploading_progress', { pct })} />
          <p>
            <span>{translateFormat('ai_notepad_uploading_progress', { pct })}</span>
            <button type="button" className={controls.link} onClick={() => void dispatch(cancelUpload())}>
              {translator.__('ai_notepad_cancel')}
            </button>
          </p>
        </div>
      )}
    </div>
  );
}
