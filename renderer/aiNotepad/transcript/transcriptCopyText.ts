/*
 * Turns a transcript into plain text for copying, with one line per speaker turn and its start
 * time and speaker in front where they are known. Turns without text are left out.
 */
import { formatElapsed } from '../../../common/formatElapsed';
import { groupSpeakerTurns, speakerLabel, startOfLine, type TranscriptLine } from './speakerTurns';

export const transcriptCopyText = (lines: readonly TranscriptLine[]): string =>
  groupSpeakerTurns(lines)
    .map((turn) => {
      const text = turn.text?.trim();
      if (!text) return '';
      const start = startOfLine(turn);
      const speaker = speakerLabel(turn);
      return `${start === null ? '' : `[${formatElapsed(start * 1000)}] `}${speaker && `${speaker}: `}${text}`;
    })
    .filter(Boolean)
    .join('\n');
