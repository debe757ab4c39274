/*
 * Joins devices, video choices, screen sources, the recorder, settings and saved captures into the
 * one object that the context shares. Choices and sources are read at the time of a call through
 * `latestChoices` and `latestSources`, so an operation uses current values even if an older
 * drawing handed it out. `startRecording` passes them to `startCaptureRecording`, whose callbacks
 * write screens, source and errors back into this state. Successive recordings are linked by
 * `lowering`, which makes a start wait for the previous windows to close.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { type CaptureSettings, readCaptureSettings, saveCaptureSettings } from '../captureSettings';
import type { LocalCapture } from '../clips/localCaptures';
import { useMediaDevices } from '../devices/useMediaDevices';
import { type MediaRuntime, mediaRuntime } from '../engine/mediaRuntime';
import type { LostSource } from '../engine/RecordingOptions';
import { useVideoRecorder } from '../engine/useVideoRecorder';
import { videoThumbnails as useVideoThumbnails } from '../thumbnails/videoThumbnails';
import { pickScreenSource } from './captureSources';
import { type RecordingStart, startCaptureRecording } from './startCaptureRecording';
import { useCaptureSources } from './useCaptureSources';
import { useRecordingBarCommands } from './useRecordingBarCommands';
import { useVideoChoices } from './useVideoChoices';

const lostSourceKeys: Record<LostSource, string> = {
  microphone: 'clips_microphone_lost',
  video: 'clips_picture_lost',
};

function useCaptureSettings() {
  const [settings, setSettings] = useState<CaptureSettings>(readCaptureSettings);
  // Runs after the first drawing too, so the settings just read are written back once.
  useEffect(() => saveCaptureSettings(settings), [settings]);
  return { settings, setSettings };
}

function useCaptureHistory() {
  const [history, setHistory] = useState<LocalCapture[]>([]);
  const [isHistoryLoaded, setHistoryLoaded] = useState(false);
  useVideoThumbnails(history, setHistory, platform.screencapture);
  // Numbers the readings. If reading 2 finishes first, `shown` becomes 2, and when reading 1
  // arrives its list is dropped because 1 < 2. If they finish in order, both lists are shown in
  // turn.
  const readings = useRef({ begun: 0, shown: 0 });
  const loadHistoryFromDisk = useCallback(async () => {
    readings.current.begun += 1;
    const reading = readings.current.begun;
    try {
      const captures = await platform.screencapture.listSavedCaptures();
      // The host first creates missing thumbnails, so an older request can take longer than a newer one. Its outdated
      // list is then ignored.
      if (reading < readings.current.shown) return;
      readings.current.shown = reading;
      setHistory(captures);
    } catch (failure) {
      log.debug('[screencapture/CaptureContext]', failure);
    }
    // Also reached after a failure, so that the panel doesn't wait forever. The previous list then
    // stays.
    setHistoryLoaded(true);
  }, []);
  return { history, isHistoryLoaded, setHistory, loadHistoryFromDisk };
}

export function useCaptureEngine(media: MediaRuntime = mediaRuntime) {
  const [error, setError] = useState('');
  const devices = useMediaDevices(media);
  // `displayId` is taken out here so that it isn't spread into the shared result.
  const { latestChoices, setDisplayChoice, displayId: _, ...choices } = useVideoChoices(devices);
  const displayChoice = useCallback(() => latestChoices().displayId, [latestChoices]);
  const { latestSources, setScreens, ...sources } = useCaptureSources(setError, displayChoice);
  const recorder = useVideoRecorder(media);
  const captureSettings = useCaptureSettings();
  const captures = useCaptureHistory();
  useRecordingBarCommands(recorder);

  /**
   * Resolves when the windows of the previous recording, such as its controls, are closed. The next recording starts
   * only then.
   */
  const lowering = useRef(Promise.resolve());
  const { setSelectedScreenSourceId, initializeSources } = sources;
  const { startRecording: record } = recorder;
  const operations = useMemo(
    () => ({
      /** Selects a display, and returns its source ID. */
      chooseDisplay(displayId: string): string {
        // Stores the display as well as its source, because the next recording looks for the
        // display first. If the display isn't listed, the current source is kept where possible.
        setDisplayChoice(displayId);
        const { screens, selectedScreenSourceId: sourceId } = latestSources();
        const picked = pickScreenSource(screens, { displayId, sourceId });
        setSelectedScreenSourceId(picked);
        return picked;
      },
      /** Resolves when the recording is running, or has already ended. */
      async startRecording(options: RecordingStart = {}): Promise<void> {
        setError('');
        // Without this wait, the closing of the previous recording's windows could hide those that
        // the new one has just opened.
        await lowering.current;
        try {
          await startCaptureRecording({ ...latestChoices(), ...latestSources() }, options, {
            host: platform.screencapture,
            listMicrophones: async () => (await media.listDevices()).filter(({ kind }) => kind === 'audioinput'),
            availableArea: () => ({ width: screen.availWidth, height: screen.availHeight }),
            record,
            onScreens: setScreens,
            onSource: setSelectedScreenSourceId,
            // Stored while the windows are still closing, so that a start requested in the
            // meantime waits for them.
            onLowered: (ending) => {
              lowering.current = ending;
            },
            // A lost source is reported in a toast that stays until it is dismissed, while a full
            // disk uses the panel's error.
            onSourceLost: (source) => showToast(lostSourceKeys[source], 'warning', { autoClose: false }),
            onDiskFull: () => setError(translator.__('clips_disk_full')),
          });
        } catch (failure) {
          // The message is shown in the panel, and the error is thrown again so that the caller
          // also knows that nothing is being recorded.
          setError((failure as Error)?.message || 'Failed to start recording');
          throw failure;
        }
      },
    }),
    [media, record, latestChoices, latestSources, setDisplayChoice, setScreens, setSelectedScreenSourceId],
  );

  useEffect(() => {
    void initializeSources();
  }, [initializeSources]);

  return {
    error,
    setError,
    ...devices,
    ...choices,
    ...sources,
    ...recorder,
    ...captureSettings,
    ...captures,
    ...operations,
    latestSources,
  };
}
