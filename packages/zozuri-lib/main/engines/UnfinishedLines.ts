import { steadyTime } from '../../../../common/steadyTime';
import type { SoundSource, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';

/**
 * Keeps the current preliminary line of each source. If the engine ends before the line is final, the text so far is
 * used.
 */
export class UnfinishedLines {
  readonly #lines = new Map<SoundSource, { line: TranscriptLine; at: number }>();

  follow(line: TranscriptLine): void {
    if (line.isFinal) this.#lines.delete(line.source);
    else this.#lines.set(line.source, { line, at: line.endedAt ?? steadyTime() });
  }

  /** Returns the lines as final ones, of one source or of all. */
  take(only?: SoundSource): TranscriptLine[] {
    const sources = only ? [only] : [...this.#lines.keys()];
    return sources.flatMap((source) => {
      const heard = this.#lines.get(source);
      this.#lines.delete(source);
      return heard ? [{ ...heard.line, isFinal: true, recovered: true, endedAt: heard.at }] : [];
    });
  }
}
