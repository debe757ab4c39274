import type { EncodedPart, VideoTrack } from './writeWebm';

const codecs = [
  ['vp09.00.51.08', 'V_VP9'],
  ['vp8', 'V_VP8'],
] as const;
/** Milliseconds between key frames, which are the only frames that a player can seek to quickly. */
const KEY_MS = 3000;
/** Maximum number of frames waiting to be encoded. A longer queue would need more memory but save no time. */
const LONGEST_QUEUE = 4;

/** Encodes frames one by one, without dropping any, however long it takes. */
export class FrameEncoder {
  private readonly parts: EncodedPart[] = [];
  private failure: Error | null = null;
  private lastKey = Number.NEGATIVE_INFINITY;
  private colours: VideoColorSpaceInit | undefined;

  private constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly codec: VideoTrack['codec'],
    config: VideoEncoderConfig,
  ) {
    this.encoder.configure(config);
  }

  private readonly encoder = new VideoEncoder({
    output: (chunk, metadata) => {
      const data = new Uint8Array(chunk.byteLength);
      chunk.copyTo(data);
      this.parts.push({ data, time: Math.round(chunk.timestamp / 1000), isKey: chunk.type === 'key' });
      this.colours ??= metadata?.decoderConfig?.colorSpace;
    },
    error: (error) => {
      this.failure = error;
    },
  });

  static async open(canvas: HTMLCanvasElement, bitrate: number, framerate: number): Promise<FrameEncoder> {
    const { width, height } = canvas;
    for (const [codec, name] of codecs) {
      const config: VideoEncoderConfig = { codec, width, height, bitrate, framerate, latencyMode: 'realtime' };
      if ((await VideoEncoder.isConfigSupported(config)).supported) return new FrameEncoder(canvas, name, config);
    }
    throw new Error('No encoder for this clip');
  }

  get isBusy(): boolean {
    return this.encoder.encodeQueueSize >= LONGEST_QUEUE;
  }

  /** Resolves when the encoder can accept another frame. */
  async room(): Promise<void> {
    while (this.isBusy && !this.failure) {
      await new Promise((resolve) => this.encoder.addEventListener('dequeue', resolve, { once: true }));
    }
  }

  /** Throws if the encoder has failed, so that an incomplete video isn't saved. */
  check(): void {
    if (this.failure) throw this.failure;
  }

  /** Encodes the current content of the canvas. `time` is in milliseconds. */
  add(time: number): void {
    this.check();
    const keyFrame = time - this.lastKey >= KEY_MS;
    if (keyFrame) this.lastKey = time;
    const frame = new VideoFrame(this.canvas, { timestamp: Math.round(time * 1000) });
    this.encoder.encode(frame, { keyFrame });
    frame.close();
  }

  async finish(): Promise<VideoTrack> {
    await this.encoder.flush();
    this.check();
    if (this.parts.length === 0) throw new Error('Export produced an empty video');
    const { width, height } = this.canvas;
    return { codec: this.codec, width, height, colours: this.colours, parts: this.parts };
  }

  close(): void {
    if (this.encoder.state !== 'closed') this.encoder.close();
  }
}
