import { dictationChannels } from '../../../common/dictationChannels';
import { createDownsampler } from '../../../packages/zozuri-lib/renderer/createDownsampler';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';

export const DICTATION_SAMPLE_RATE = 16_000;
const BLOCK_FRAMES = 4096;
/** A device takes a moment until it is heard, and one that has gone sends no more. */
const FIRST_BLOCK_MS = 2000;
const LAST_BLOCK_MS = 300;

export interface DictationCapture {
  pause: () => void;
  resume: () => void;
  /** Resolves when the last of what was said has been sent. */
  stop: () => Promise<void>;
  getRecordedSeconds: () => number;
  isPaused: () => boolean;
}

function closeStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** Opens the microphone, and sends what it hears to the host. Resolves once it is heard: who speaks before loses words. */
export async function startDictationCapture(): Promise<DictationCapture> {
  if (!navigator.mediaDevices) throw new Error('mediaDevices unavailable');
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  if (typeof AudioContext === 'undefined') {
    closeStream(stream);
    throw new Error('AudioContext unavailable');
  }
  const context = new AudioContext();
  if (context.state !== 'running')
    context.resume().catch((failure) => log.warn('[dictationCapture] could not resume', failure));
  const resample = createDownsampler(context.sampleRate, DICTATION_SAMPLE_RATE);
  const source = context.createMediaStreamSource(stream);
  const processor = context.createScriptProcessor(BLOCK_FRAMES, 1, 1);
  const silence = context.createGain();
  silence.gain.value = 0;
  let sent = 0;
  let isPaused = false;
  let stopped: Promise<void> | null = null;
  let onBlockSent = () => {};
  const nextBlock = (longestMs: number) =>
    new Promise<void>((resolve) => {
      onBlockSent = resolve;
      setTimeout(resolve, longestMs);
    });

  processor.onaudioprocess = ({ inputBuffer }) => {
    if (isPaused) return;
    const samples = resample(inputBuffer.getChannelData(0));
    if (sent === 0) log.info(`[dictationCapture] first chunk: samples=${samples.length}`);
    sent += samples.length;
    if (samples.length) platform.ipc.send(dictationChannels.audioChunk, samples.buffer);
    onBlockSent();
  };
  // What leads nowhere isn't worked on.
  source.connect(processor).connect(silence).connect(context.destination);
  await nextBlock(FIRST_BLOCK_MS);
  log.info(`[dictationCapture] mic pipeline active (rate=${context.sampleRate})`);
  const getRecordedSeconds = () => sent / DICTATION_SAMPLE_RATE;

  async function close(): Promise<void> {
    // The end of the last word is still being gathered.
    if (!isPaused) await nextBlock(LAST_BLOCK_MS);
    processor.onaudioprocess = null;
    for (const node of [source, processor, silence]) node.disconnect();
    closeStream(stream);
    void context.close().catch(() => {});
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
