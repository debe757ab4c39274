import { log } from '../../foundation/log/log';

/** The recording stops automatically after this time. */
const VOICE_NOTE_MAX_MS = 120_000;
/** Shorter recordings are discarded, because they were probably started by mistake. */
const VOICE_NOTE_MIN_MS = 300;
const CHUNK_MS = 250;
const STOP_WAIT_MS = 2000;

const PREFERRED_TYPES = ['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4', 'audio/ogg;codecs=opus'];

export interface RecordedNote {
  audio: Blob;
  durationMs: number;
  mimeType: string;
}

export interface VoiceRecording {
  elapsedMs: () => number;
  /** Returns everything recorded until now. Null when it is too short. */
  soFar: () => RecordedNote | null;
  /** Stops the recording and returns it. Null when it is too short. */
  stop: () => Promise<RecordedNote | null>;
  cancel: () => void;
}

export const isVoiceRecordingSupported = (): boolean =>
  typeof MediaRecorder === 'function' && typeof navigator.mediaDevices?.getUserMedia === 'function';

function unsupported(): Error {
  const error = new Error('recording is not offered here');
  error.name = 'unsupported';
  return error;
}

interface RecordingEnds {
  onLimit: () => void;
  /** Called when the microphone was unplugged or its permission was revoked. Nothing more is recorded. */
  onMicrophoneGone: () => void;
}

/** Opens the microphone and records from it until `stop` or `cancel`. */
export async function startRecording({ onLimit, onMicrophoneGone }: RecordingEnds): Promise<VoiceRecording> {
  if (!isVoiceRecordingSupported()) throw unsupported();
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const release = () => {
    for (const track of microphone.getTracks()) track.stop();
  };
  const chunks: Blob[] = [];
  const mimeType = PREFERRED_TYPES.find((type) => MediaRecorder.isTypeSupported?.(type));
  let recorder: MediaRecorder;
  try {
    recorder = new MediaRecorder(microphone, mimeType ? { mimeType } : {});
    recorder.addEventListener('dataavailable', ({ data }) => {
      if (data.size > 0) chunks.push(data);
    });
    recorder.start(CHUNK_MS);
  } catch (failure) {
    release();
    throw failure;
  }
  // Unlike `Date.now()`, `performance.now()` doesn't jump when the clock is changed.
  const startedAt = performance.now();
  let stoppedAt: number | undefined;
  const limit = setTimeout(onLimit, VOICE_NOTE_MAX_MS);
  const end = () => {
    clearTimeout(limit);
    stoppedAt ??= performance.now();
  };
  // The recorder also stops by itself when it loses the microphone, and the user must then be told.
  recorder.addEventListener('stop', () => {
    if (stoppedAt !== undefined) return;
    end();
    onMicrophoneGone();
  });
  const elapsedMs = () => (stoppedAt ?? performance.now()) - startedAt;

  const soFar = () => {
    const durationMs = elapsedMs();
    if (durationMs < VOICE_NOTE_MIN_MS || chunks.length === 0) return null;
    const type = recorder.mimeType || mimeType || 'audio/webm';
    return { audio: new Blob(chunks, { type }), durationMs, mimeType: type };
  };

  const stopRecorder = async () => {
    if (recorder.state === 'inactive') return;
    const ended = new Promise<void>((resolve) => {
      recorder.addEventListener('stop', () => resolve(), { once: true });
      setTimeout(resolve, STOP_WAIT_MS);
    });
    try {
      recorder.stop();
    } catch (failure) {
      log.error('[voiceRecorder]', `stop failed: ${failure}`);
      return;
    }
    await ended;
  };

  return {
    elapsedMs,
    soFar,
    async stop() {
      end();
      await stopRecorder();
      release();
      return soFar();
    },
    cancel() {
      end();
      void stopRecorder().then(() => {
        chunks.length = 0;
      });
      release();
    },
  };
}
