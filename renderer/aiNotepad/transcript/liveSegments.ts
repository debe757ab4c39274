import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { RecordingState, SoundSource } from '../state/captureState';
import type { TranscriptLine } from './speakerTurns';

/**
 * Returns the text that is shown where speech is missing in the transcript. `seconds` is the length of the missing
 * part. Null when the transcription has stopped, so that the missing part has no end.
 */
export function transcriptGapLabel(seconds: number | null): string {
  if (seconds === null) return translator.__('ai_notepad_transcript_gap_stopped');
  const whole = Math.max(1, Math.round(seconds));
  const mins = Math.floor(whole / 60);
  const secs = whole % 60;
  const duration = !mins
    ? translateFormat('ai_notepad_duration_sec', { count: secs })
    : secs
      ? translateFormat('ai_notepad_duration_min_sec', { mins, secs })
      : translateFormat('ai_notepad_duration_min', { count: mins });
  return translateFormat('ai_notepad_transcript_gap', { duration });
}

function speakerOf(source: SoundSource, letter?: string): TranscriptLine['speaker'] {
  if (source === 'mic') return { id: 'me', name: translator.__('ai_notepad_speaker_you') };
  const others = translator.__('ai_notepad_speaker_others');
  return letter ? { id: `them_${letter.toLowerCase()}`, name: `${others} ${letter}` } : { id: 'them', name: others };
}

/** Transcript of the running recording, including unfinished sentences. */
export function liveSegments({ segments, interim }: Pick<RecordingState, 'segments' | 'interim'>): TranscriptLine[] {
  const heard = segments.map((entry): TranscriptLine => {
    const time = entry.atMs === null ? {} : { start_ms: entry.atMs };
    if ('gap' in entry) return { id: entry.id, text: transcriptGapLabel(entry.gap.seconds), gap: entry.gap, ...time };
    return { id: entry.id, text: entry.text, speaker: speakerOf(entry.source, entry.speaker), ...time };
  });
  const sources: SoundSource[] = ['mic', 'system'];
  const unfinished = sources.flatMap((source) => {
    const text = interim[source];
    return text ? [{ id: `interim-${source}`, text, speaker: speakerOf(source) }] : [];
  });
  return [...heard, ...unfinished];
}
