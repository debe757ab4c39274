import { messageOf } from '../../../../common/messageOf';
import { guardedCallback, type LibraryLog } from '../libraryLog';
import { errorNotice, reportUnavailable } from './captureEngine';
import type { CaptureEngineOptions } from './captureOptions';
import { type CaptureRun, createCaptureRun } from './captureRun';
import { chosenRelay, resolveLocalAssets } from './chooseEngine';
import { installLoopbackHandlers } from './loopbackHandlers';
import { checkMicrophonePermission } from './microphonePermission';

export { stripFillerWords } from '../transcript/stripFillerWords';

/** Records and transcribes one meeting at a time. */
export function createDeepgramService(options: CaptureEngineOptions = {}) {
  const log: LibraryLog = options.log ?? console;
  const { platform = process.platform } = options;
  const report = guardedCallback(options.onTranscript, '[zozuri] onTranscript', log);
  const tellStop = guardedCallback(options.onCaptureStop, '[zozuri] onCaptureStop', log);
  installLoopbackHandlers(log, options.accepts);

  let run: CaptureRun | null = null;
  /**
   * Counts how often a capture was stopped. If the number changes while a capture is starting, this capture is
   * cancelled.
   */
  let stops = 0;
  /**
   * True when the user has paused the capture. This can happen before the transcription has started, so it is
   * remembered here.
   */
  let isPaused = false;

  /**
   * Ends a capture whose transcription on this computer has failed to start, and reports the error. Does nothing if the
   * capture has already ended.
   */
  function endFailed(failed: CaptureRun, error: unknown): void {
    if (run !== failed || failed.isOver()) return;
    const message = messageOf(error) || 'unknown error';
    log.error(`[zozuri] local transcription failed to start: ${message}`);
    report(errorNotice(`⚠ Local transcription failed to start: ${message}`));
    void endRun();
    tellStop();
    if (options.onTranscriptionUnavailable) reportUnavailable(options, 'engine-failed', log);
  }

  /**
   * Starts a capture and its transcription. Returns true even if the relay server has failed, because this computer
   * then tries to take over.
   */
  async function startCapture(capture = 0): Promise<boolean> {
    if (run?.engine.isWorking()) {
      log.info('[zozuri] already capturing; ignoring start');
      return true;
    }
    const silent = run;
    const began = stops;
    // If the relay server transcribes, the speech model on this computer isn't looked for yet. It is needed only when
    // the server fails.
    const assets = silent || !chosenRelay(options) ? await resolveLocalAssets(options, log) : null;
    if (began !== stops) {
      log.info('[zozuri] capture stopped while its assets resolved; not starting');
      return false;
    }
    if (run && run !== silent) return true;
    if (run && assets) return resume(run, assets);
    if (assets?.missing) {
      reportUnavailable(options, assets.missing, log);
      return false;
    }

    log.info(`[zozuri] [diag] capture start platform=${platform}`);
    const started = createCaptureRun(options, log, capture);
    started.setPaused(isPaused);
    run = started;
    if (platform === 'darwin') {
      const { onPermissionNeeded } = options;
      const tellPermission =
        onPermissionNeeded && guardedCallback(onPermissionNeeded, '[zozuri] onPermissionNeeded', log);
      await checkMicrophonePermission({
        log,
        notify: (text) => report(errorNotice(text)),
        ...(tellPermission && { onPermissionNeeded: tellPermission }),
      });
      if (started.isOver()) {
        log.info('[zozuri] capture stopped during the microphone permission check; not starting');
        return false;
      }
    }
    started.listen();
    try {
      return await started.engine.start(assets, (error) => endFailed(started, error));
    } catch (error) {
      endFailed(started, error);
      return false;
    }
  }

  /** Starts the transcription of a running capture that has none, for example after the speech model was installed. */
  async function resume(silent: CaptureRun, assets: Awaited<ReturnType<typeof resolveLocalAssets>>): Promise<boolean> {
    if (assets.missing) {
      reportUnavailable(options, assets.missing, log);
      return false;
    }
    try {
      return await silent.engine.resume(assets);
    } catch (error) {
      endFailed(silent, error);
      return false;
    }
  }

  async function endRun(): Promise<void> {
    stops += 1;
    const ending = run;
    run = null;
    await ending?.stop();
  }

  return {
    startCapture,
    /** Ends the capture. Settles when the last lines are transcribed. */
    stopCapture(): Promise<void> {
      isPaused = false;
      return endRun();
    },
    setPaused(paused: boolean): void {
      if (isPaused === paused) return;
      isPaused = paused;
      run?.setPaused(paused);
      log.info(`[zozuri] capture ${paused ? 'paused — engine fed silence' : 'resumed'}`);
    },
    isPaused: (): boolean => isPaused,
    releaseNativeMic: (): void => run?.releaseNativeMic(),
  };
}
