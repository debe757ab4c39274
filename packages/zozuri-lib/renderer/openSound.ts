import type { CaptureSettings } from './captureSettings';
import { createCaptureNode } from './createCaptureNode';
import { createDownsampler } from './createDownsampler';

export const stopTracks = (stream: MediaStream | null): void => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

type SoundSettings = Pick<CaptureSettings, 'log' | 'sampleRate'>;

interface Wanted {
  stream: MediaStream;
  tag: 'mic' | 'sys';
  workletUrl: string | null;
  settings: SoundSettings;
  /** Called with 16-bit samples at the rate that the host expects. */
  onSamples: (samples: Int16Array) => void;
  /** Creates a silent output for the audio. The browser processes only audio that is connected to an output. */
  silentEnd?: (context: AudioContext) => AudioNode;
}

export interface OpenSound {
  context: AudioContext;
  /** Resolves when all audio so far was passed to `onSamples`. */
  flush: () => Promise<void>;
  close: () => void;
}

export const resumeAudio = (context: AudioContext, { log }: SoundSettings): void => {
  if (context.state === 'running') return;
  context.resume().catch((failure) => log.error('[zozuri] the sound could not be resumed:', failure));
};

/** The browser processes audio in steps of this many seconds. */
export const STEP_SECONDS = 0.25;

/** Options for an `AudioContext` that needs little computing time, because meetings can last for hours. */
const sparing = (sampleRate: number) =>
  ({ sampleRate, latencyHint: STEP_SECONDS, sinkId: { type: 'none' } }) as AudioContextOptions;

function silence(context: AudioContext): AudioNode {
  const gain = context.createGain();
  gain.gain.value = 0;
  gain.connect(context.destination);
  return gain;
}

/**
 * Converts an audio stream into samples for the host. `ready` resolves to false if the returned `sound` is closed
 * first.
 */
export function openSound({ stream, tag, workletUrl, settings, onSamples, silentEnd = silence }: Wanted): {
  sound: OpenSound;
  ready: Promise<boolean>;
} {
  const context = new AudioContext(sparing(settings.sampleRate));
  const endings: Array<() => void> = [];
  let isClosed = false;
  let flush = async () => {};
  resumeAudio(context, settings);
  const resample = createDownsampler(context.sampleRate, settings.sampleRate);

  async function connect(): Promise<boolean> {
    const onBlock = (block: Float32Array) => onSamples(resample(block));
    const capture = await createCaptureNode(context, { tag, workletUrl, log: settings.log, onBlock });
    if (isClosed) {
      capture.end();
      return false;
    }
    const source = context.createMediaStreamSource(stream);
    const end = silentEnd(context);
    source.connect(capture.node).connect(end);
    flush = capture.flush;
    endings.push(
      capture.end,
      () => source.disconnect(),
      () => end.disconnect(),
    );
    return true;
  }

  function close(): void {
    isClosed = true;
    for (const end of endings) end();
    context.close().catch(() => {});
  }

  return { sound: { context, flush: () => flush(), close }, ready: connect() };
}
