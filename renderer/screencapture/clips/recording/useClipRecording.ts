import { useEffect, useEffectEvent, useState } from 'react';
import type { RecordingCommand } from '../../../../common/captureRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { translator } from '../../../foundation/text/translator';
import type { CaptureOrigin, ClipsPanelControls } from '../useClipsPanelControls';
import { guardedRecordingStart, noPendingCommands, stopWhenRunning } from './guardedRecordingStart';
import { useOpenFinishedRecordings } from './useOpenFinishedRecordings';
import { usePermissionGate } from './usePermissionGate';
import { applyDialogSettings, videoSettingsRequest } from './videoSettings';

/**
 * Returns the error text for the user. Includes the error's own message only if that is a whole sentence, because other
 * messages aren't written for users.
 */
function startFailureText(failure: unknown): string {
  const { message = '' } = failure as Partial<Error>;
  return [message.endsWith('.') && message, translator.__('clips_start_failed')].filter(Boolean).join(' ');
}

/** Handles video recordings: their settings, permissions, controls and finished videos. */
export function useClipRecording(controls: ClipsPanelControls) {
  const { engine, props, launchedFromOutside, replyTarget, setBusy, setError, showPanelError } = controls;
  const { isRecording, startRecording, stopRecording, pauseRecording, resumeRecording } = engine;
  const host = platform.screencapture;
  const [wishes] = useState(noPendingCommands);
  const { preflightRecordingPermissions, gate } = usePermissionGate(controls);

  const record = () =>
    guardedRecordingStart(wishes, () =>
      startRecording({
        showBar: false,
        keepAppOnScreen: launchedFromOutside.current,
        willRestart: () => wishes.restartRequested,
        isStopWanted: () => wishes.stopRequested,
      }),
    );

  const restart = async () => {
    try {
      await record();
      log.info('[Clips] recording restarted');
    } catch (failure) {
      log.error('[Clips] restart recording failed', failure);
      showPanelError(startFailureText(failure));
    }
  };
  const saveUnsaved = useOpenFinishedRecordings(controls, wishes, () => void restart());

  const bringAppBack = async () => {
    if (launchedFromOutside.current) {
      log.info('[Clips] cancelled start — app was never hidden (launched from outside), not restoring');
      return;
    }
    await host.restoreAppWindow().catch((failure) => log.error('[Clips] restoring the window failed', failure));
  };

  const beginRecording = async () => {
    const { recordingAreaType: mode, videoMode, customAreaRect, screens, selectedScreenSourceId } = engine;
    log.info('[Clips] beginning a recording', { mode, videoMode, hasArea: customAreaRect !== null });
    const isWholeScreen = videoMode !== 'camera' && mode === 'fullscreen';
    const displayId = isWholeScreen && screens.find(({ id }) => id === selectedScreenSourceId)?.displayId;
    wishes.pauseRequested = false;
    // Until the recording runs, an overlay with the Start button covers the screen. No other capture may start during
    // this time.
    setBusy(true);
    try {
      const { started } = await host.showRecordingOverlay({ mode, autoStart: false, ...(displayId && { displayId }) });
      if (!started) {
        await bringAppBack();
        return;
      }
      log.info('[Clips] starting the recording');
      await record();
      log.info('[Clips] recording started');
    } catch (failure) {
      log.error('[Clips] start recording failed', failure);
      await bringAppBack();
      showPanelError(startFailureText(failure));
    } finally {
      setBusy(false);
    }
  };

  // The recording starts after the next render, because the new settings take effect only then.
  const [startTrigger, setStartTrigger] = useState(0);
  const preflight = useEffectEvent(() => void preflightRecordingPermissions(() => void beginRecording()));
  useEffect(() => {
    if (startTrigger > 0) preflight();
  }, [startTrigger]);

  const obey = useEffectEvent((command: RecordingCommand) => {
    log.info('[Clips] recording command', command);
    wishes.pauseRequested = command === 'pause';
    if (command === 'pause') pauseRecording();
    else if (command === 'resume') resumeRecording();
    else {
      // Only the user's last command counts, so Stop after Restart prevents the new recording. That recording would
      // have no controls, because Stop has closed them.
      const wasRestarting = wishes.restartRequested;
      wishes.discardRequested = command !== 'stop';
      wishes.restartRequested = command === 'restart';
      stopWhenRunning(wishes, stopRecording);
      // Restart keeps the app hidden for the next recording. That recording was cancelled, so the app is shown again.
      if (wasRestarting && command !== 'restart') void bringAppBack();
    }
  });
  useEffect(() => platform.screencapture.onRecordingOverlayCommand((command) => obey(command)), []);

  useEffect(() => {
    if (!isRecording) return;
    if (wishes.pauseRequested) pauseRecording();
    if (!wishes.stopRequested) return;
    wishes.stopRequested = false;
    log.info('[Clips] applying the stop pressed while the recording was starting');
    stopRecording();
  }, [isRecording, wishes, pauseRecording, stopRecording]);

  return {
    gate,
    /** Saves recordings that could not be saved before. Null when there are none. */
    saveUnsaved,
    async openVideoSettings(origin: CaptureOrigin): Promise<void> {
      log.info('[Clips] Capture Video — opening the settings dialog window', origin);
      launchedFromOutside.current = origin === 'shortcut';
      // Forgets the chat of an earlier, cancelled recording. This recording must not be sent there.
      if (origin === 'panel') replyTarget.current = null;
      setError('');
      props.onKeepAlive();
      try {
        await host.openCaptureDialog(await videoSettingsRequest(engine));
      } catch (failure) {
        log.error('[Clips] could not open the video settings dialog', failure);
        showPanelError(translator.__('clips_start_failed'));
      }
    },
    async applyVideoSettings(settings: Record<string, unknown>): Promise<void> {
      setBusy(true);
      try {
        if (await applyDialogSettings(engine, settings)) setStartTrigger((count) => count + 1);
        else log.info('[Clips] region selection cancelled — not starting');
      } catch (failure) {
        log.error('[Clips] region selection failed', failure);
        showPanelError(translator.__('clips_start_failed'));
      } finally {
        setBusy(false);
      }
    },
  };
}
