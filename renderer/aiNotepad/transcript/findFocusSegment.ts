import type { TranscriptFocus } from '../state/detailState';
import type { TranscriptLine } from './speakerTurns';
import { normalizeQuoteText } from './transcriptText';

/**
 * Lines that are shorter than this are not searched for in a quote, because texts such as "Yes, sure" occur in too many
 * quotes.
 */
const MIN_CHARS_IN_QUOTE = 12;

function findByTime(lines: readonly TranscriptLine[], startMs: number): TranscriptLine | undefined {
  let found: TranscriptLine | undefined;
  for (const line of lines) {
    const start = line.start_ms;
    if (typeof start === 'number' && start <= startMs && start >= (found?.start_ms ?? start)) found = line;
  }
  return found;
}

function findByText(lines: readonly TranscriptLine[], text: string): TranscriptLine | undefined {
  const quote = normalizeQuoteText(text);
  if (!quote) return undefined;
  const texts = lines.map((line) => normalizeQuoteText(line.text ?? ''));
  const whole = texts.findIndex((said) => said.includes(quote));
  const part = texts.findIndex((said) => said.length >= MIN_CHARS_IN_QUOTE && quote.includes(said));
  return lines[whole < 0 ? part : whole];
}

/**
 * Returns the line of the transcript to which an AI response or a block of the notes refers. If a line can't be found by
 * its ID or number, for example because the transcript was made again, it is searched for by its time and text.
 */
export function findFocusSegment<Line extends TranscriptLine>(
  lines: readonly Line[],
  { segmentId, seq, startMs, text }: Partial<TranscriptFocus>,
): Line | undefined {
  const found =
    (segmentId && lines.find(({ id }) => String(id) === segmentId)) ||
    (typeof seq === 'number' && lines.find((line) => line.seq === seq)) ||
    (typeof startMs === 'number' && findByTime(lines, startMs)) ||
    findByText(lines, text ?? '');
  return found as Line | undefined;
}
