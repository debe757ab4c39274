import type { CaptureSettings } from './captureSettings';

/** Milliseconds to wait for the audio worklet to load. After that, audio is recorded without it. */
const WORKLET_WAIT_MS = 3000;
const BLOCK_FRAMES = 2048;
const PROCESSOR = 'zozuri-capture-processor';

interface CaptureNode {
  node: AudioNode;
  /** Resolves when all audio so far was passed to `onBlock`. */
  flush: () => Promise<void>;
  /** Ends the capture. `onBlock` isn't called after that. */
  end: () => void;
}

interface Wanted {
  /** Name of the source in the log. */
  tag: 'mic' | 'sys';
  workletUrl: string | null;
  log: Pick<CaptureSettings['log'], 'info' | 'error'>;
  onBlock: (block: Float32Array) => void;
}

async function loadWorklet(context: AudioContext, address: string): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLong = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('the worklet did not load in time')), WORKLET_WAIT_MS);
  });
  try {
    await Promise.race([context.audioWorklet.addModule(address), tooLong]);
  } finally {
    clearTimeout(timer);
  }
}

function workletNode(context: AudioContext, onBlock: Wanted['onBlock']): CaptureNode {
  const node = new AudioWorkletNode(context, PROCESSOR, {
    numberOfInputs: 1,
    numberOfOutputs: 1,
    channelCount: 1,
    channelCountMode: 'explicit',
  });
  let onFlushed = () => {};
  node.port.onmessage = ({ data }: MessageEvent<Float32Array | null>) => {
    if (data) onBlock(data);
    else onFlushed();
  };
  const flush = () =>
    new Promise<void>((resolve) => {
      onFlushed = resolve;
      node.port.postMessage(null);
    });
  const end = () => {
    node.port.onmessage = null;
    node.port.close();
    node.disconnect();
  };
  return { node, flush, end };
}

/**
 * Records audio when the worklet can't be loaded. Uses an older browser function, which runs on the page's main thread.
 */
function scriptNode(context: AudioContext, onBlock: Wanted['onBlock']): CaptureNode {
  const node = context.createScriptProcessor(BLOCK_FRAMES, 1, 1);
  let onFlushed = () => {};
  node.onaudioprocess = ({ inputBuffer }) => {
    onBlock(inputBuffer.getChannelData(0));
    onFlushed();
  };
  const flush = () =>
    new Promise<void>((resolve) => {
      onFlushed = resolve;
    });
  const end = () => {
    node.onaudioprocess = null;
    node.disconnect();
  };
  return { node, flush, end };
}

/** Creates an audio node that passes its audio to `onBlock`, in blocks with one channel. */
export async function createCaptureNode(
  context: AudioContext,
  { tag, workletUrl, log, onBlock }: Wanted,
): Promise<CaptureNode> {
  if (workletUrl && context.audioWorklet) {
    try {
      await loadWorklet(context, workletUrl);
      const made = workletNode(context, onBlock);
      log.info(`[zozuri ${tag}] capturing with the audio worklet`);
      return made;
    } catch (failure) {
      log.error(`[zozuri ${tag}] no audio worklet:`, failure);
    }
  }
  log.info(`[zozuri ${tag}] capturing with a script processor`);
  return scriptNode(context, onBlock);
}
