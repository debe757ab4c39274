import { createCaptureNode } from './createCaptureNode';
import { createDownsampler } from './createDownsampler';
import { SAMPLE_RATE, type ZozuriRendererOptions } from './rendererOptions';

export const stopTracks = (stream: MediaStream | null): void => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

interface Wanted {
  stream: MediaStream;
  tag: 'mic' | 'sys';
  workletUrl: string | null;
  log: ZozuriRendererOptions['log'];
  /** 16-bit samples at the rate that the host wants. */
  onSamples: (samples: Int16Array) => void;
  /** What the sound must flow into for the page to work on it. Nobody hears it. */
  silentEnd: (context: AudioContext) => AudioNode;
}

export interface OpenSound {
  context: AudioContext;
  /** Resolves when all that was heard until now has been given. */
  flush: () => Promise<void>;
  close: () => void;
}

export const wake = (context: AudioContext, log: ZozuriRendererOptions['log']): void => {
  if (context.state === 'running') return;
  context.resume().catch((failure) => log.error('[zozuri] the sound could not be resumed:', failure));
};

/** How long the browser gathers sound before it works on it. */
export const STEP_SECONDS = 0.25;

/**
 * Meetings last for hours. At the rate that is wanted, in large steps and without a loudspeaker that nobody needs, the browser
 * does a fraction of the work.
 */
const sparing = {
  sampleRate: SAMPLE_RATE,
  latencyHint: STEP_SECONDS,
  sinkId: { type: 'none' },
} as AudioContextOptions;

/** Cuts a stream into samples for the host. Whoever no longer wants it closes it, also while it is still being opened. */
export function openSound({ stream, tag, workletUrl, log, onSamples, silentEnd }: Wanted): {
  sound: OpenSound;
  ready: Promise<boolean>;
} {
  const context = new AudioContext(sparing);
  const endings: Array<() => void> = [];
  let isClosed = false;
  let flush = async () => {};
  wake(context, log);
  const resample = createDownsampler(context.sampleRate, SAMPLE_RATE);

  async function connect(): Promise<boolean> {
    const onBlock = (block: Float32Array) => onSamples(resample(block));
    const capture = await createCaptureNode(context, { tag, workletUrl, log, onBlock });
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
