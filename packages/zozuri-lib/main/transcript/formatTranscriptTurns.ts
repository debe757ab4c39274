import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

interface SpokenLine {
  gap?: undefined;
  source: SoundSource;
  text: string;
  speaker?: string;
}

/** A part of the audio that couldn't be transcribed. */
interface LostSound {
  gap: true;
  seconds: number;
  reason?: string;
}

interface Turn {
  label: string;
  texts: string[];
}

function gapLine(seconds: number, reason?: string): string {
  const why = reason && /^[a-z_]{1,16}$/.test(reason) ? `, ${reason}` : '';
  return `[transcript gap: ${Math.max(1, Math.round(seconds))}s${why}]`;
}

/**
 * Returns how many seconds are missing in a transcript. Reads this from the lines that `formatTranscriptTurns` writes
 * for gaps.
 */
export function missingSeconds(transcript: string): number {
  const gaps = transcript.matchAll(/^\[transcript gap: (\d+)s/gm);
  return [...gaps].reduce((sum, [, seconds]) => sum + Number(seconds), 0);
}

const speakerOf = ({ source, speaker = '' }: SpokenLine) => {
  if (source === 'mic') return 'Me';
  return /^[A-Z][A-Z0-9]?$/.test(speaker) ? `Them ${speaker}` : 'Them';
};

/** Returns the transcript as plain text, with a new line whenever the speaker changes. Empty when nothing was said. */
export function formatTranscriptTurns(items: readonly (SpokenLine | LostSound)[]): string {
  const turns: (Turn | LostSound)[] = [];
  for (const item of items) {
    const last = turns.at(-1);
    if (item.gap) {
      const seconds = Math.round(item.seconds);
      if (!(seconds > 0)) continue;
      if (last && 'gap' in last) last.seconds += seconds;
      else turns.push({ ...item, seconds });
      continue;
    }
    const text = item.text.trim();
    if (!text) continue;
    const label = speakerOf(item);
    if (last && 'label' in last && last.label === label) last.texts.push(text);
    else turns.push({ label, texts: [text] });
  }
  if (turns.every((turn) => 'gap' in turn)) return '';
  return turns
    .map((turn) => ('gap' in turn ? gapLine(turn.seconds, turn.reason) : `${turn.label}: ${turn.texts.join(' ')}`))
    .join('\n');
}
