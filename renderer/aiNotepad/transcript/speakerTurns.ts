/*
 * Merges consecutive transcript lines of one speaker into turns, and answers small questions about
 * a line: how its speaker is labelled, whether that speaker is the user, and when it starts. A
 * turn is itself a line that also carries the IDs of its members, so the label and start functions
 * accept both.
 */
import type { RecordingGap } from '../state/captureState';
import type { MeetingTranscriptSegment } from '../state/contentState';

export interface TranscriptLine extends Omit<MeetingTranscriptSegment, 'speaker'> {
  speaker?: { id: string; name?: string; initials?: string } | null;
  /** Set when this line stands for a part of the recording that couldn't be transcribed. */
  gap?: RecordingGap['gap'];
}

/** Consecutive lines of one speaker. */
export interface SpeakerTurn extends TranscriptLine {
  memberIds: string[];
}

export const speakerLabel = ({ speaker }: TranscriptLine): string => speaker?.name || speaker?.initials || '';

export const hasSpeakers = (lines: readonly TranscriptLine[]): boolean =>
  lines.some((line) => speakerLabel(line) !== '');

const joinTexts = (...texts: Array<string | undefined>) => texts.filter((text) => text?.trim()).join(' ');

export function groupSpeakerTurns(lines: readonly TranscriptLine[]): SpeakerTurn[] {
  const turns: SpeakerTurn[] = [];
  for (const line of lines) {
    const turn = turns.at(-1);
    const speakerId = line.speaker?.id;
    // Lines without a speaker ID aren't merged, not even with each other, because two missing IDs
    // don't prove that the same person spoke.
    if (turn && speakerId != null && speakerId === turn.speaker?.id) {
      turn.text = joinTexts(turn.text, line.text);
      if (line.end_ms != null) turn.end_ms = line.end_ms;
      turn.memberIds.push(line.id);
    } else turns.push({ ...line, memberIds: [line.id] });
  }
  return turns;
}

const folded = (name: string | undefined) => name?.trim().toLowerCase() ?? '';

export function isSelfSpeaker(speaker: TranscriptLine['speaker'], ownName: string | null | undefined): boolean {
  if (speaker?.id === 'me') return true;
  // Two empty names don't count as equal. Otherwise, a nameless speaker would be taken for the
  // user whenever the user's own name is unknown.
  return folded(speaker?.name) !== '' && folded(speaker?.name) === folded(ownName ?? '');
}

/** Seconds from the start of the recording. Null when unknown. */
export function startOfLine({ start_ms: startMs, t }: TranscriptLine): number | null {
  if (typeof startMs === 'number' && Number.isFinite(startMs)) return startMs / 1000;
  // `Number('')` is 0, so a blank `t` becomes NaN first. Otherwise, the line would seem to start
  // at 0 seconds.
  const seconds = t?.trim() ? Number(t) : Number.NaN;
  return Number.isFinite(seconds) ? seconds : null;
}
