import { monotonicTime } from '../../../../common/monotonicTime';
import type { SoundSource, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';

/** Keeps the latest unfinished line of each source, so that its text isn't lost if the transcription breaks off. */
export class UnfinishedLines {
  readonly #lines = new Map<SoundSource, { line: TranscriptLine; at: number }>();

  follow(line: TranscriptLine): void {
    if (line.isFinal) this.#lines.delete(line.source);
    else this.#lines.set(line.source, { line, at: line.endedAt ?? monotonicTime() });
  }

  /** Removes the unfinished lines, and returns them as finished ones. With `only`, does this for a single source. */
  take(only?: SoundSource): TranscriptLine[] {
    const sources = only ? [only] : [...this.#lines.keys()];
    return sources.flatMap((source) => {
      const heard = this.#lines.get(source);
      this.#lines.delete(source);
      return heard ? [{ ...heard.line, isFinal: true, recovered: true, endedAt: heard.at }] : [];
    });
  }
}
