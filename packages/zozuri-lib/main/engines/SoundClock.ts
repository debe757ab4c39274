import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

/** The audio has 16,000 samples per second, one channel and 16 bits. */
const BYTES_PER_MS = 32;
/**
 * Milliseconds. Only a longer delay between two chunks counts as a pause in the audio, because chunks never arrive
 * exactly on time.
 */
const UNEVEN_MS = 250;

interface Piece {
  fromMs: number;
  heardAt: number;
}

/**
 * Finds out when a line of the transcript was said. The transcription only reports the position of the line in the
 * audio, often much later.
 */
export class SoundClock {
  readonly #streams = new Map<SoundSource, { lengthMs: number; pieces: Piece[] }>();
  /** The time at which the latest audio was heard. */
  heardUntil = 0;

  /** Must be called for each chunk of audio. `endedAt` is the time at which the end of the chunk was heard. */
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

  /**
   * Returns the time at which a piece of audio was heard. `placeMs` is its position in milliseconds, counted from the
   * first audio of this source. Undefined if no audio has arrived for this position yet.
   */
  timeOf(source: SoundSource, placeMs: number): number | undefined {
    const stream = this.#streams.get(source);
    if (!stream || !(placeMs <= stream.lengthMs + UNEVEN_MS)) return undefined;
    const piece = stream.pieces.findLast(({ fromMs }) => fromMs < placeMs) ?? stream.pieces[0];
    return piece && piece.heardAt + placeMs - piece.fromMs;
  }
}
