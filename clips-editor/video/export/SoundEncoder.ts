/*
 * Turns uncompressed samples into Opus packets for a WebM sound track. Callers `add` the pieces in
 * playing order and then call `finish` once, which also closes the encoder. Packets and the codec
 * header arrive through a callback, and an error reported there is kept until the next `add` or
 * `finish` throws it.
 */
import type { EncodedPart, SoundTrack } from './writeWebm';

const OPUS_RATE = 48_000;
const BITS_PER_SECOND = 128_000;

/**
 * Respects the offset and length of a view, which may cover only part of its buffer.
 */
const copyOf = (source: AllowSharedBufferSource): Uint8Array<ArrayBuffer> =>
  ArrayBuffer.isView(source)
    ? Uint8Array.from(new Uint8Array(source.buffer, source.byteOffset, source.byteLength))
    : Uint8Array.from(new Uint8Array(source));

/** Encodes audio that arrives in pieces, and joins the pieces without gaps. */
export class SoundEncoder {
  private readonly parts: EncodedPart[] = [];
  private header: Uint8Array<ArrayBuffer> = new Uint8Array();
  private failure: Error | null = null;
  private written = 0;
  private readonly encoder = new AudioEncoder({
    output: (chunk, metadata) => {
      const data = new Uint8Array(chunk.byteLength);
      chunk.copyTo(data);
      this.parts.push({ data, time: Math.round(chunk.timestamp / 1000), isKey: true });
      const { description } = metadata?.decoderConfig ?? {};
      if (description) this.header = copyOf(description);
    },
    error: (error) => {
      this.failure = error;
    },
  });

  constructor(
    readonly channels: number,
    readonly sampleRate: number,
  ) {
    this.encoder.configure({
      codec: 'opus',
      sampleRate,
      numberOfChannels: channels,
      bitrate: BITS_PER_SECOND,
    });
  }

  /** Length of all audio added so far, in seconds. */
  get seconds(): number {
    return this.written / this.sampleRate;
  }

  /** Adds a piece of audio. `data` contains all samples of the first channel, then those of the next. */
  add(data: Float32Array<ArrayBuffer>): void {
    if (this.failure) throw this.failure;
    const { channels: numberOfChannels, sampleRate } = this;
    const numberOfFrames = data.length / numberOfChannels;
    // Derived from the total sample count, so rounding errors don't add up: after 72,000 samples
    // at 48,000 Hz, the next piece starts at 1,500,000 µs.
    const timestamp = (this.written * 1e6) / sampleRate;
    const sound = new AudioData({
      format: 'f32-planar',
      sampleRate,
      numberOfFrames,
      numberOfChannels,
      timestamp,
      data,
    });
    this.encoder.encode(sound);
    sound.close();
    this.written += numberOfFrames;
  }

  async finish(): Promise<SoundTrack> {
    // The last packets arrive during the flush, so `parts` is complete only afterwards.
    await this.encoder.flush();
    this.encoder.close();
    if (this.failure) throw this.failure;
    const { channels, header, parts } = this;
    return { channels, sampleRate: OPUS_RATE, header, parts };
  }
}
