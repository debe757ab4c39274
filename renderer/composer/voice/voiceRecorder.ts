import { log } from '../../foundation/log/log';

/** A longer recording ends by itself. */
const VOICE_NOTE_MAX_MS = 120_000;
/** A shorter one was a slip of the finger. */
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
  /** What was spoken until now. Null when there is nothing worth keeping. */
  soFar: () => RecordedNote | null;
  /** Null when there is nothing worth keeping. */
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
  /** The microphone was unplugged, or its permission was taken back: from here on nothing is recorded. */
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
  // No clock that somebody may set.
  const startedAt = performance.now();
  let stoppedAt: number | undefined;
  const limit = setTimeout(onLimit, VOICE_NOTE_MAX_MS);
  const end = () => {
    clearTimeout(limit);
    stoppedAt ??= performance.now();
  };
  // A recorder without a source stops by itself.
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
