/** How often the recorder hands over what it has, which also tells that it is still at work. */
const SLICE_MS = 250;
const SHORTEST_WAIT_MS = 400;
const LONGEST_WAIT_MS = 15_000;

interface ExportRecorder {
  recorder: MediaRecorder;
  start: () => void;
  /** Throws when the recorder has given up: what it wrote until then must not pass for the whole clip. */
  check: () => void;
  /** The clip, once all pictures that it was given are in it. */
  finish: () => Promise<Blob>;
  release: () => void;
}

/** Records a stream as one file. */
export function openExportRecorder(stream: MediaStream, mimeType: string, videoBitsPerSecond: number): ExportRecorder {
  const recorder = new MediaRecorder(stream, { mimeType, videoBitsPerSecond });
  const chunks: Blob[] = [];
  let failure: Error | null = null;
  let isFinishing = false;
  let lastChunk = 0;
  let longestGap = 0;
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size === 0) return;
    const now = performance.now();
    longestGap = Math.max(longestGap, now - lastChunk);
    lastChunk = now;
    chunks.push(data);
  });
  recorder.addEventListener('error', (event) => {
    const { error } = event as ErrorEvent;
    failure ??= error instanceof Error ? error : new Error('The export could not be recorded');
  });
  const stopped = new Promise<void>((resolve) => {
    recorder.addEventListener('stop', () => {
      if (!isFinishing) failure ??= new Error('The recorder stopped part-way through the export');
      resolve();
    });
  });
  const check = () => {
    if (failure) throw failure;
  };

  /** On a busy machine pictures wait to be encoded. A recorder that is stopped drops them, a paused one doesn't. */
  const drain = async () => {
    if (recorder.state === 'recording') recorder.pause();
    const limit = performance.now() + LONGEST_WAIT_MS;
    lastChunk = performance.now();
    const isAtWork = () => performance.now() - lastChunk < Math.max(SHORTEST_WAIT_MS, 1.5 * longestGap);
    while (recorder.state === 'paused' && isAtWork() && performance.now() < limit) {
      await new Promise((resolve) => setTimeout(resolve, SLICE_MS / 5));
    }
  };

  return {
    recorder,
    start() {
      lastChunk = performance.now();
      recorder.start(SLICE_MS);
    },
    check,
    async finish() {
      await drain();
      check();
      isFinishing = true;
      if (recorder.state !== 'inactive') recorder.stop();
      await stopped;
      check();
      const video = new Blob(chunks, { type: mimeType });
      if (video.size === 0) throw new Error('Export produced an empty video');
      return video;
    },
    release() {
      isFinishing = true;
      if (recorder.state !== 'inactive') recorder.stop();
    },
  };
}
