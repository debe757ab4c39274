/*
 * Connects the parts of the viewer for one recording. It loads the recording and its comments, and
 * owns the player element and the playback position that the stage and the panes share. Position
 * updates flow from RecordingStage into `playback` and the watched ranges, while clicks on a
 * moment flow back through `seek` to the video element. RecorderViewer gives this component the
 * recording's ID as its key, so another recording starts with fresh state.
 */
import { Modal } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { Spinner } from '../../foundation/controls/Spinner';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { EditorOpener } from '../dialogs/RecorderDialogs';
import { LoadFailure } from '../LoadFailure';
import type { RecorderActions } from '../library/RecorderActions';
import { sessionTokenOf } from '../recorderChecks';
import { recorderService } from '../service/recorderService';
import { useWatchedTime } from '../useWatchedTime';
import { Playback } from './Playback';
import { RecordingStage } from './RecordingStage';
import { useCaptions } from './useCaptions';
import { useComments } from './useComments';
import { useRecordingDetail } from './useRecordingDetail';
import { ViewerDetails } from './ViewerDetails';
import { ViewerFooter } from './ViewerFooter';
import { ViewerHeader } from './ViewerHeader';
import { ViewerPanes } from './ViewerPanes';
import styles from './viewer.module.css';

interface RecorderViewerViewProps {
  recordingId: number;
  actions: RecorderActions;
  annotateFor?: EditorOpener;
  trimFor?: EditorOpener;
  /** True when new comments refer to the current position in the video. */
  isAnchored: boolean;
  onAnchored: (isAnchored: boolean) => void;
  onClose: () => void;
}

export function RecorderViewerView(props: RecorderViewerViewProps) {
  const { recordingId, actions, annotateFor, trimFor, isAnchored, onAnchored, onClose } = props;
  const { getState } = useStore<RootState>();
  const { recording, detail, transcript, viewers, reload } = useRecordingDetail(recordingId);
  const comments = useComments(recordingId);
  const captions = useCaptions(recording);
  // Created once and never replaced. Moving the position changes this object, not React state, so
  // the whole viewer isn't rendered on each time update.
  const [playback] = useState(() => new Playback());
  const [duration, setDuration] = useState<number | null>(null);
  const player = useRef<HTMLVideoElement>(null);
  // The ID comes with the ranges, because they may be reported while the viewer is closing.
  // `getState` is passed instead of a token, so this component needs no subscription to the store.
  const watched = useWatchedTime(recordingId, (ranges, id) => {
    void recorderService.reportWatch(sessionTokenOf(getState), id, ranges);
  });

  // One retry covers both requests, but comments that loaded without an error are left alone.
  const readAgain = () => {
    reload();
    if (comments.failure !== null) comments.reload();
  };
  // False for screenshots and while the recording is missing or not ready. Seeking and the choice
  // of captions are then turned off.
  const isPlayable = recording?.status === 'ready' && recording.kind === 'video';
  const body = useRef<HTMLDivElement>(null);
  // The space bar then plays the video.
  useEffect(() => {
    // The render that makes the recording playable also mounts the video, so the ref is set by
    // now. The focus moves only if it is still on the dialog body, so a user who has gone
    // elsewhere isn't interrupted.
    if (isPlayable && document.activeElement === body.current) player.current?.focus({ preventScroll: true });
  }, [isPlayable]);
  const seek = (seconds: number) => {
    if (!player.current) return;
    // A negative position becomes 0, for example -2 starts at the beginning.
    player.current.currentTime = Math.max(0, seconds);
    // The browser may refuse or interrupt playback, which rejects this promise. The new position
    // stays set.
    void player.current.play().catch(() => {});
    // After a click, the space bar then pauses the video. Otherwise, it would press the chapter again, and the video
    // would jump back. Users who work with the keyboard stay in the list of chapters.
    if (!document.activeElement?.matches(':focus-visible')) player.current.focus({ preventScroll: true });
  };
  return (
    <>
      <ViewerHeader recording={recording} duration={duration} />
      {/* Gets the keyboard focus first. Otherwise, the close button would get it, and the space bar would close the viewer. */}
      <Modal.Body ref={body} className={styles.body} tabIndex={-1} data-autofocus>
        {!recording && detail.isLoading && <Spinner label={translator.__('recorder_loading')} />}
        {!recording && detail.failure !== null && (
          <LoadFailure text="recorder_cloud_error" failure={detail.failure} onRetry={readAgain} />
        )}
        {recording && (
          <>
            <div className={styles.main}>
              <RecordingStage
                recording={recording}
                captions={captions}
                player={player}
                onDuration={setDuration}
                onPosition={(seconds) => {
                  // Updates the marked chapter and transcript segment, then records the same
                  // position as watched.
                  playback.moveTo(seconds);
                  watched.track(seconds);
                }}
                onStop={watched.flush}
                onLost={reload}
              />
              <ViewerDetails recording={recording} captions={isPlayable ? captions : null} />
            </div>
            <ViewerPanes
              recording={recording}
              transcript={transcript}
              viewers={viewers}
              comments={comments}
              playback={playback}
              isAnchored={isAnchored}
              onAnchored={onAnchored}
              onSeek={isPlayable ? seek : undefined}
            />
          </>
        )}
      </Modal.Body>
      {recording && (
        <ViewerFooter
          recording={recording}
          actions={actions}
          annotateFor={annotateFor}
          trimFor={trimFor}
          onClose={onClose}
        />
      )}
    </>
  );
}
