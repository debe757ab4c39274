/*
 * Builds a meeting to submit from the lines heard so far, as a formatted transcript and as timed
 * segments. Gaps and lines without a time appear in the transcript but get no segment.
 */
import type { ContractSegment, SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import { formatTranscriptTurns } from '../../../../packages/zozuri-lib/main/transcript/formatTranscriptTurns';
import type { HeardLine } from '../../recording/keptRecordings';

const MS_A_WORD = 400;

/** Lines come once they were said. */
function segmentOf(line: HeardLine): ContractSegment[] {
  if ('gap' in line || line.atMs === null) return [];
  const { source, speaker, text, atMs } = line;
  // Only the end of a line is known, so its start is estimated from the number of words. Five
  // words that end at 3000 ms lasted 2000 ms and start at 1000 ms.
  const lasted = text.split(/\s+/).length * MS_A_WORD;
  return [
    {
      start_ms: Math.max(0, Math.round(atMs - lasted)),
      end_ms: Math.round(atMs),
      speaker: source === 'mic' ? 'you' : speaker || 'them',
      text,
    },
  ];
}

/** A meeting of what this page has heard, for when the host can't hand over its own. */
export function heardMeeting(lines: readonly HeardLine[]): SubmittedMeeting {
  const turns = lines.map((line) =>
    'gap' in line
      ? { gap: true as const, seconds: line.gap.seconds ?? 0, reason: line.gap.reason ?? undefined }
      : { source: line.source, text: line.text, speaker: line.speaker },
  );
  // Skips lines without a time at the end. If no line has a time, the meeting gets no
  // `durationSec`.
  const lastMs = lines.findLast(({ atMs }) => atMs !== null)?.atMs;
  return {
    transcript: formatTranscriptTurns(turns),
    notes: '',
    segments: lines.flatMap(segmentOf),
    ...(lastMs && { durationSec: Math.round(lastMs / 1000) }),
  };
}
