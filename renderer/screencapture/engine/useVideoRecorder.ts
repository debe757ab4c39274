import { useEffect, useMemo, useRef, useState } from 'react';
import { type MediaRuntime, mediaRuntime } from './mediaRuntime';
import type { RecordingOptions } from './RecordingOptions';
import { type RecordedVideo, RecordingRun } from './RecordingRun';
import { saveRecording } from './saveRecording';
import { deleteStoredVideo } from './unsavedRecordings';

export type { RecordingOptions } from './RecordingOptions';

interface RecorderState {
  isRecording: boolean;
  isPaused: boolean;
  /** Contains only the last finished recording, or nothing. */
  recordedBlobs: Blob[];
  /** Length of the recording without its pauses. */
  recordedDurationMs: number;
}

const idle: RecorderState = { isRecording: false, isPaused: false, recordedBlobs: [], recordedDurationMs: 0 };

/** Records the screen or the camera. Only one recording can run at a time. */
export function useVideoRecorder(media: MediaRuntime = mediaRuntime) {
  const [state, setState] = useState(idle);
  const run = useRef<RecordingRun | null>(null);
  const lastVideo = useRef<Blob | null>(null);
  const isGone = useRef(false);

  const operations = useMemo(() => {
    const change = (changes: Partial<RecorderState>) => setState((current) => ({ ...current, ...changes }));
    const finish = (video: RecordedVideo | null) => {
      run.current = null;
      lastVideo.current = video?.blob ?? null;
      if (video?.blob.size && isGone.current) void saveRecording(video.blob);
      change({
        isRecording: false,
        isPaused: false,
        ...(video && { recordedBlobs: [video.blob], recordedDurationMs: video.durationMs }),
      });
    };
    return {
      /** Resolves when the recorder is running, or has already stopped. */
      async startRecording(options: RecordingOptions): Promise<void> {
        if (run.current) throw new Error('A recording is already running');
        change({ recordedBlobs: [] });
        const next = new RecordingRun(options, media, finish);
        run.current = next;
        // The user has signed out and can't stop this recording any more, so it ends at once.
        if (isGone.current) next.end();
        try {
          await next.start();
        } catch (failure) {
          run.current = null;
          throw failure;
        }
        // If the recording has already ended while it was starting, it must not be shown as running.
        if (run.current !== next) return;
        change({ isRecording: true, isPaused: next.isPaused });
      },
      /** Stops the recording. The video follows later in `recordedBlobs`, unless it is discarded. */
      stopRecording: ({ discard = false } = {}) => run.current?.stop(discard),
      pauseRecording() {
        run.current?.pause();
        change({ isPaused: run.current?.isPaused === true });
      },
      resumeRecording() {
        run.current?.resume();
        change({ isPaused: run.current?.isPaused === true });
      },
      /**
       * Removes a recording from `recordedBlobs` and from the disk. Must be called when the recording has been saved or
       * is no longer needed.
       */
      clearRecording(video = lastVideo.current): void {
        if (!video) return;
        setState((current) => ({ ...current, recordedBlobs: current.recordedBlobs.filter((blob) => blob !== video) }));
        void deleteStoredVideo(video);
      },
    };
  }, [media]);

  useEffect(() => {
    isGone.current = false;
    return () => {
      // When the user signs out during a recording, it ends and is saved in the captures folder.
      isGone.current = true;
      run.current?.end();
    };
  }, []);

  return { ...state, ...operations };
}
