/*
 * Takes each finished recording from the engine and either hands it over to the editor or discards
 * it. The effect passes a new video to take, which decides by the shared command flags and may
 * start the next recording. Recordings that could be neither opened nor saved wait in state, and
 * the returned function tries to save them again.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { log } from '../../../foundation/log/log';
import { translator } from '../../../foundation/text/translator';
import { saveRecording } from '../../engine/saveRecording';
import type { ClipsPanelControls } from '../useClipsPanelControls';
import type { PendingCommands } from './guardedRecordingStart';
import { openRecordingInEditor } from './openRecordingInEditor';

/** Opens each finished recording in the editor. If the user has discarded it, deletes it instead. */
export function useOpenFinishedRecordings(controls: ClipsPanelControls, wishes: PendingCommands, restart: () => void) {
  const { engine, props, showPanelError, setError, replyTarget } = controls;
  const { recordedBlobs, recordedDurationMs, settings, clearRecording, loadHistoryFromDisk } = engine;
  const video = recordedBlobs[0];
  const taken = useRef<Blob | null>(null);
  const [unsaved, setUnsaved] = useState<Blob[]>([]);

  // As an effect event, this reads the current settings and duration without making the effect run
  // again when they change.
  const handOver = useEffectEvent(async (finished: Blob) => {
    log.info('[Clips] recording finished', { bytes: finished.size, type: finished.type });
    // Taken and cleared before the first await, so that the chat applies to this recording only
    // and not to a later one.
    const sendTo = replyTarget.current;
    replyTarget.current = null;
    const result = await openRecordingInEditor(finished, {
      filenameTemplate: settings.filenameTemplate,
      durationMs: recordedDurationMs,
      sendTo,
      recorderEnabled: props.uploadAllowed,
    });
    // A recording that was kept must stay in the engine, because it hasn't been stored anywhere
    // else. It is cleared once saveUnsaved succeeds.
    if (result !== 'kept') clearRecording(finished);
    if (result === 'opened') return;
    if (result === 'kept') setUnsaved((waiting) => [...waiting, finished]);
    showPanelError(translator.__(result === 'saved' ? 'clips_editor_failed_saved' : 'clips_recording_unsaved'));
    void loadHistoryFromDisk();
  });

  const take = useEffectEvent((finished: Blob) => {
    // An empty recording can't be opened, so it is sent down the discard path below. The error
    // appears only if the user hadn't asked to discard it.
    if (!finished.size && !wishes.discardRequested) {
      wishes.discardRequested = true;
      showPanelError(engine.error || translator.__('clips_stopped_early'));
    }
    if (!wishes.discardRequested) {
      void handOver(finished);
      return;
    }
    // Read before the flags are reset, because the reset would otherwise lose the request to
    // restart.
    const isRestart = wishes.restartRequested;
    log.info('[Clips] recording discarded — not saving', { restart: isRestart });
    Object.assign(wishes, { discardRequested: false, restartRequested: false });
    clearRecording(finished);
    if (isRestart) restart();
  });

  useEffect(() => {
    // Handles each finished recording only once, even if this effect runs again before the recording is cleared.
    if (!video || taken.current === video) return;
    taken.current = video;
    take(video);
  }, [video]);

  /** Tries again to save the recordings that could not be saved. */
  const saveUnsaved = async () => {
    for (const waiting of unsaved) {
      // Stops at the first failure. Recordings saved so far have already left the list, so the
      // next try continues with the rest, and the error message stays until all are saved.
      if (!(await saveRecording(waiting))) return;
      clearRecording(waiting);
      setUnsaved((others) => others.filter((other) => other !== waiting));
      void loadHistoryFromDisk();
    }
    setError('');
  };
  return unsaved.length > 0 ? saveUnsaved : null;
}
