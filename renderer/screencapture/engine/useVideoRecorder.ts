import { useEffect, useMemo, useRef, useState } from 'react';
import { forgetFilm } from './keptRecordings';
import { type MediaRuntime, mediaRuntime } from './mediaRuntime';
import type { RecordingOptions } from './RecordingOptions';
import { type Film, RecordingRun } from './RecordingRun';
import { saveFilm } from './saveFilm';

export type { RecordingOptions } from './RecordingOptions';

interface RecorderState {
  isRecording: boolean;
  isPaused: boolean;
  /** Empty, or the last finished recording alone. */
  recordedBlobs: Blob[];
  /** Without the pauses. */
  recordedDurationMs: number;
}

const idle: RecorderState = { isRecording: false, isPaused: false, recordedBlobs: [], recordedDurationMs: 0 };

/** The recorder of screen and camera, one recording at a time. */
export function useVideoRecorder(media: MediaRuntime = mediaRuntime) {
  const [state, setState] = useState(idle);
  const run = useRef<RecordingRun | null>(null);
  const lastFilm = useRef<Blob | null>(null);
  const isGone = useRef(false);

  const operations = useMemo(() => {
    const change = (changes: Partial<RecorderState>) => setState((current) => ({ ...current, ...changes }));
    const finish = (film: Film | null) => {
      run.current = null;
      lastFilm.current = film?.blob ?? null;
      if (film?.blob.size && isGone.current) void saveFilm(film.blob);
      change({
        isRecording: false,
        isPaused: false,
        ...(film && { recordedBlobs: [film.blob], recordedDurationMs: film.durationMs }),
      });
    };
    return {
      /** Resolves once the recorder runs. */
      async startRecording(options: RecordingOptions): Promise<void> {
        if (run.current) throw new Error('A recording is already running');
        change({ recordedBlobs: [] });
        const next = new RecordingRun(options, media, finish);
        run.current = next;
        // Nobody is there any more who could stop it.
        if (isGone.current) next.end();
        try {
          await next.start();
        } catch (failure) {
          run.current = null;
          throw failure;
        }
        // The recording may have been ended while it was starting.
        if (run.current !== next) return;
        change({ isRecording: true, isPaused: next.isPaused });
      },
      /** The film comes later, as a change of `recordedBlobs`; a discarded one never does. */
      stopRecording: ({ discard = false } = {}) => run.current?.stop(discard),
      pauseRecording() {
        run.current?.pause();
        change({ isPaused: run.current?.isPaused === true });
      },
      resumeRecording() {
        run.current?.resume();
        change({ isPaused: run.current?.isPaused === true });
      },
      /** For who has put the film into a file, or doesn't want it. */
      clearRecording(film = lastFilm.current): void {
        if (!film) return;
        setState((current) => ({ ...current, recordedBlobs: current.recordedBlobs.filter((blob) => blob !== film) }));
        void forgetFilm(film);
      },
    };
  }, [media]);

  useEffect(() => {
    isGone.current = false;
    return () => {
      // A sign-out in the middle: the film still goes into the folder of captures.
      isGone.current = true;
      run.current?.end();
    };
  }, []);

  return { ...state, ...operations };
}
