import { cutText } from '../../common/cutText';
import { isRecord } from '../../common/isRecord';
import type { ContractSegment } from '../../common/zozuri/zozuriRecords';

const MOST_SPEAKER_CHARS = 40;

const milliseconds = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? Math.max(Math.round(value), 0) : null;

function speakerOf({ source, speaker }: Record<string, unknown>): string {
  if (source !== 'system') return 'you';
  return (typeof speaker === 'string' && cutText(speaker.trim(), MOST_SPEAKER_CHARS)) || 'them';
}

/** Converts the transcript lines of a meeting to the tenant's format. Lines without text or times are dropped. */
export function contractSegments(segments: unknown): ContractSegment[] {
  if (!Array.isArray(segments)) return [];
  return segments.filter(isRecord).flatMap((segment) => {
    const text = typeof segment.text === 'string' ? segment.text.trim() : '';
    const start = milliseconds(segment.startMs);
    const end = milliseconds(segment.endMs);
    if (!text || start === null || end === null) return [];
    return [{ start_ms: start, end_ms: end, speaker: speakerOf(segment), text }];
  });
}
