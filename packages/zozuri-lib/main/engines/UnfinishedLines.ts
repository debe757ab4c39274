import { steadyTime } from '../../../../common/steadyTime';
import type { SoundSource, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';

/** The lines that are being said, of each source one: what was heard of them counts when their engine ends before they do. */
export class UnfinishedLines {
  readonly #lines = new Map<SoundSource, { line: TranscriptLine; at: number }>();

  follow(line: TranscriptLine): void {
    if (line.isFinal) this.#lines.delete(line.source);
    else this.#lines.set(line.source, { line, at: line.endedAt ?? steadyTime() });
  }

  /** As final lines; those of one source, or all. */
  take(only?: SoundSource): TranscriptLine[] {
    const sources = only ? [only] : [...this.#lines.keys()];
    return sources.flatMap((source) => {
      const heard = this.#lines.get(source);
      this.#lines.delete(source);
      return heard ? [{ ...heard.line, isFinal: true, recovered: true, endedAt: heard.at }] : [];
    });
  }
}
