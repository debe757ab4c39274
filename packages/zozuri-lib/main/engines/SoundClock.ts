import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

/** 16 kHz, one channel, 16 bits. */
const BYTES_PER_MS = 32;
/** Milliseconds. Audio chunks are never exactly on time. Only a larger difference is a pause in the stream. */
const UNEVEN_MS = 250;

interface Piece {
  fromMs: number;
  heardAt: number;
}

/**
 * Returns when a position in an engine's audio stream was heard. An engine that is behind transcribes it much later.
 */
export class SoundClock {
  readonly #streams = new Map<SoundSource, { lengthMs: number; pieces: Piece[] }>();
  /** Time at which the last audio was heard. */
  heardUntil = 0;

  /** `endedAt` is the time at which the end of this audio was heard. */
  hear(source: SoundSource, bytes: number, endedAt: number): void {
    const stream = this.#streams.get(source) ?? { lengthMs: 0, pieces: [] };
    this.#streams.set(source, stream);
    this.heardUntil = Math.max(endedAt, this.heardUntil);
    const heardAt = endedAt - bytes / BYTES_PER_MS;
    const last = stream.pieces.at(-1);
    const expected = last && last.heardAt + stream.lengthMs - last.fromMs;
    if (expected === undefined || Math.abs(heardAt - expected) > UNEVEN_MS) {
      stream.pieces.push({ fromMs: stream.lengthMs, heardAt });
    }
    stream.lengthMs += bytes / BYTES_PER_MS;
  }

  /** Undefined for a position that the stream hasn't reached. */
  timeOf(source: SoundSource, placeMs: number): number | undefined {
    const stream = this.#streams.get(source);
    if (!stream || !(placeMs <= stream.lengthMs + UNEVEN_MS)) return undefined;
    const piece = stream.pieces.findLast(({ fromMs }) => fromMs < placeMs) ?? stream.pieces[0];
    return piece && piece.heardAt + placeMs - piece.fromMs;
  }
}
