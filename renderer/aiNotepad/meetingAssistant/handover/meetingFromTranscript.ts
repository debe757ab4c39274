import type { ContractSegment, SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import { formatTranscriptTurns } from '../../../../packages/zozuri-lib/main/transcript/formatTranscriptTurns';
import type { TranscriptEntry } from '../../recording/savedRecordings';

const MS_A_WORD = 400;
/** Milliseconds of silence that are normal between the last words and the end of a recording. */
const QUIET_END_MS = 5000;

const lengthOf = (line: TranscriptEntry): number =>
  'gap' in line ? (line.gap.seconds ?? 0) * 1000 : line.text.split(/\s+/).length * MS_A_WORD;

/**
 * Adds `atMs`, the time at which a line ends, to transcript lines without a time. They arrived after the recording was
 * stopped, so their time is estimated from the length of the text.
 */
function timed(lines: readonly TranscriptEntry[]) {
  let atMs = 0;
  return lines.map((line) => {
    atMs = line.atMs ?? atMs + lengthOf(line);
    return { ...line, atMs };
  });
}

function segmentOf(line: ReturnType<typeof timed>[number]): ContractSegment[] {
  if ('gap' in line) return [];
  const { source, speaker, text, atMs } = line;
  return [
    {
      start_ms: Math.max(0, Math.round(atMs - lengthOf(line))),
      end_ms: Math.round(atMs),
      speaker: source === 'mic' ? 'you' : speaker || 'them',
      text,
    },
  ];
}

/** Returns a line that marks missing speech if the end of the recording was never transcribed. Empty otherwise. */
function missingEnd(lines: ReturnType<typeof timed>, lengthMs: number): TranscriptEntry[] {
  const last = lines.at(-1);
  const missingMs = lengthMs - (last?.atMs ?? 0);
  if (!last || 'gap' in last || missingMs < QUIET_END_MS) return [];
  return [{ id: 'end', gap: { seconds: missingMs / 1000, reason: 'engine' }, atMs: lengthMs }];
}

/**
 * Builds a meeting from the transcript lines that this page has received, because the host can't deliver the meeting.
 * If the length of the recording is given, the transcript also says how much is missing at its end.
 */
export function meetingFromTranscript(heard: readonly TranscriptEntry[], lengthMs = 0): SubmittedMeeting {
  const written = timed(heard);
  const lines = timed([...written, ...missingEnd(written, lengthMs)]);
  const turns = lines.map((line) =>
    'gap' in line
      ? { gap: true as const, seconds: line.gap.seconds ?? 0, reason: line.gap.reason ?? undefined }
      : { source: line.source, text: line.text, speaker: line.speaker },
  );
  const lastMs = lines.at(-1)?.atMs;
  return {
    transcript: formatTranscriptTurns(turns),
    notes: '',
    segments: lines.flatMap(segmentOf),
    ...(lastMs && { durationSec: Math.round(lastMs / 1000) }),
  };
}
