import type { TranscriptGap, TranscriptLine } from '../../../../../common/zozuri/zozuriRecords';
import { formatTranscriptTurns } from '../../transcript/formatTranscriptTurns';
import type { SessionSegment } from '../managerContext';

const MS_PER_WORD = 400;
const SHORTEST_TURN_MS = 500;
const LONGEST_TURN_MS = 30_000;

interface TextTurn {
  gap?: undefined;
  text: string;
  source: SessionSegment['source'];
  speaker?: string;
  /** Milliseconds since the start of the capture. */
  startMs?: number;
  endMs?: number;
  /** When the line was said, in milliseconds of `monotonicTime`. */
  at: number;
}

interface GapTurn {
  gap: true;
  startAt: number;
  /** End of the gap in the transcript, in milliseconds of `monotonicTime`. Null when it is unknown. */
  endAt: number | null;
  reason: string | null;
  at: number;
}

export type SessionTurn = TextTurn | GapTurn;

/** Keeps the transcript sorted by time, because lines can arrive late after a lost connection. */
export function insertTurn(turns: SessionTurn[], turn: SessionTurn): void {
  const after = turns.findLastIndex(({ at }) => at <= turn.at);
  turns.splice(after + 1, 0, turn);
}

/** Returns the start and end of a line, in milliseconds since the capture began. */
export function turnTiming(line: TranscriptLine, startedAt: number, now: number): { startMs: number; endMs: number } {
  const { startMs = Number.NaN, endMs = Number.NaN, endedAt = now, text } = line;
  const end = Math.max(Math.min(endedAt, now) - startedAt, 0);
  const estimate = Math.max(text.trim().split(/\s+/).length * MS_PER_WORD, SHORTEST_TURN_MS);
  const span = Math.min(endMs > startMs ? endMs - startMs : estimate, LONGEST_TURN_MS);
  return { startMs: Math.max(end - span, 0), endMs: end };
}

export function gapTurn({ startAt, endAt, reason }: TranscriptGap, at: number): GapTurn | null {
  if (!Number.isFinite(startAt)) return null;
  return {
    gap: true,
    startAt,
    endAt: Number.isFinite(endAt) ? endAt : null,
    reason: typeof reason === 'string' ? reason : null,
    at,
  };
}

export const segmentsOf = (turns: readonly SessionTurn[]): SessionSegment[] =>
  turns.flatMap((turn) => {
    if (turn.gap || turn.startMs === undefined || turn.endMs === undefined) return [];
    const { startMs, endMs, source, speaker, text } = turn;
    return [{ startMs, endMs, source, ...(speaker !== undefined && { speaker }), text }];
  });

/** Returns the transcript as plain text, including the gaps in which nothing could be transcribed. */
export function transcriptOf(turns: readonly SessionTurn[], endedAt: number): string {
  const items = turns.map((turn, place) => {
    if (!turn.gap) return turn;
    const next = turns.slice(place + 1).find((later) => !later.gap);
    const end = turn.endAt ?? next?.at ?? endedAt;
    return { gap: true as const, seconds: (end - turn.startAt) / 1000, ...(turn.reason && { reason: turn.reason }) };
  });
  return formatTranscriptTurns(items).trim();
}
