import { createRangeReader } from '../../../common/createRangeReader';
import type { ClipSegment } from '../segments/clipSegments';
import type { FramePosition, RecordedFrames } from './readRecordedFrames';

/** Maximum number of frames waiting to be decoded. */
const LONGEST_QUEUE = 4;
/** Video files don't always store frames in display order. A frame can be stored at most this many frames too late. */
const MOST_DELAYED = 16;

/** Returns the packets that are needed to decode a segment, beginning with the last key frame before it. */
export function packetsToDecode(
  packets: readonly FramePosition[],
  { start, end }: ClipSegment,
): readonly FramePosition[] {
  const first = packets.findLastIndex(({ isKey, time }) => isKey && time <= 1000 * start);
  const beyond = packets.findIndex(({ time }, at) => at > first && time >= 1000 * end);
  return packets.slice(Math.max(0, first), beyond < 0 ? undefined : beyond + MOST_DELAYED);
}

/**
 * Returns the decoded frames of a segment in display order, and also those before and after it that the decoder needs.
 * The caller must close each frame. Unlike playback, decoding can be faster than real time, and continues in a hidden
 * window.
 */
export async function* decodeFrames(
  video: Blob,
  { config, packets }: RecordedFrames,
  segment: ClipSegment,
): AsyncGenerator<VideoFrame> {
  const ready: VideoFrame[] = [];
  let failure: Error | null = null;
  let isFlushed = false;
  let wake = () => {};
  const change = () =>
    new Promise<void>((resolve) => {
      wake = resolve;
    });
  const fail = (error: Error) => {
    failure ??= error;
    wake();
  };
  const decoder = new VideoDecoder({
    output(frame) {
      ready.push(frame);
      wake();
    },
    error: fail,
  });
  decoder.addEventListener('dequeue', () => wake());
  function* take() {
    if (failure) throw failure;
    while (ready.length > 0) yield ready.shift() as VideoFrame;
  }
  try {
    decoder.configure(config);
    const read = createRangeReader(video);
    for (const { place, size, time, isKey } of packetsToDecode(packets, segment)) {
      const data = await read(place, size);
      decoder.decode(
        new EncodedVideoChunk({ type: isKey ? 'key' : 'delta', timestamp: Math.round(1000 * time), data }),
      );
      while (decoder.decodeQueueSize >= LONGEST_QUEUE && ready.length === 0 && !failure) await change();
      yield* take();
    }
    decoder.flush().then(() => {
      isFlushed = true;
      wake();
    }, fail);
    while (!isFlushed) {
      if (ready.length === 0 && !failure) await change();
      yield* take();
    }
    yield* take();
  } finally {
    for (const frame of ready) frame.close();
    if (decoder.state !== 'closed') decoder.close();
  }
}
