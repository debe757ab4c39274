import { dictationChannels } from '../../../common/dictationChannels';
import { captureWorkletUrl } from '../../../packages/zozuri-lib/renderer/captureWorkletUrl';
import { type OpenSound, openSound, STEP_SECONDS, stopTracks } from '../../../packages/zozuri-lib/renderer/openSound';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';

const DICTATION_SAMPLE_RATE = 16_000;
/** Milliseconds to wait for the first and the last sound of a dictation. An unplugged microphone never sends any. */
const FIRST_SOUND_MS = 2000;
const LAST_SOUND_MS = 1000;
/**
 * Milliseconds until a spoken word has reached the app. Stopping waits that long, so that the last words aren't lost.
 */
const ON_THE_WAY_MS = STEP_SECONDS * 1000 + 100;

export interface DictationCapture {
  pause: () => void;
  resume: () => void;
  /** Resolves when everything that the user has said has been sent to the host. */
  stop: () => Promise<void>;
  getRecordedSeconds: () => number;
  isPaused: () => boolean;
}

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/**
 * Sends the sound of the microphone to the host. Resolves when the first sound has arrived, because words that are
 * spoken earlier are lost. `onMicrophoneGone` is called when the microphone was disconnected.
 */
export async function startDictationCapture(onMicrophoneGone: () => void): Promise<DictationCapture> {
  if (!navigator.mediaDevices) throw new Error('mediaDevices unavailable');
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  stream.getAudioTracks()[0]?.addEventListener('ended', onMicrophoneGone);
  let sent = 0;
  let isPaused = false;
  let stopped: Promise<void> | null = null;
  let onFirstSound = () => {};
  const firstSound = new Promise<void>((resolve) => {
    onFirstSound = resolve;
  });
  const getRecordedSeconds = () => sent / DICTATION_SAMPLE_RATE;

  function send(samples: Int16Array): void {
    if (isPaused || samples.length === 0) return;
    if (sent === 0) log.info(`[dictationCapture] first chunk: samples=${samples.length}`);
    sent += samples.length;
    platform.ipc.send(dictationChannels.audioChunk, samples.buffer);
    onFirstSound();
  }

  async function open(): Promise<OpenSound> {
    const { sound, ready } = openSound({
      stream,
      tag: 'mic',
      workletUrl: captureWorkletUrl(),
      settings: { log, sampleRate: DICTATION_SAMPLE_RATE },
      onSamples: send,
    });
    await ready;
    return sound;
  }

  const sound = await open().catch((failure) => {
    stopTracks(stream);
    throw failure;
  });
  await Promise.race([firstSound, wait(FIRST_SOUND_MS)]);
  log.info(`[dictationCapture] mic pipeline active (rate=${sound.context.sampleRate})`);

  async function close(): Promise<void> {
    if (!isPaused) {
      await wait(ON_THE_WAY_MS);
      await Promise.race([sound.flush(), wait(LAST_SOUND_MS)]);
    }
    sound.close();
    stopTracks(stream);
    log.info(`[dictationCapture] stopped — captured ${getRecordedSeconds().toFixed(1)}s`);
  }

  return {
    pause() {
      isPaused = true;
    },
    resume() {
      isPaused = false;
    },
    stop() {
      stopped ??= close();
      return stopped;
    },
    getRecordedSeconds,
    isPaused: () => isPaused,
  };
}
