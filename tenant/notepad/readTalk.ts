import type { Segment } from './notes';

const LINE = /^(?:\[?(\d{1,2}(?::\d{2}){1,2})\]?\s*)?(?:([\p{L}][\p{L} .'-]{0,40}):\s+)?(.+)$/u;
/** Estimated milliseconds to speak one character, for transcripts without times. */
const MS_A_CHARACTER = 65;

const msOf = (clock: string) => clock.split(':').reduce((sum, part) => sum * 60 + Number(part), 0) * 1000;

export interface Talk {
  speakers: { id: string; name: string }[];
  segments: Segment[];
}

/** Reads a transcript in which each line has one speaker. Times and names are optional. */
export function readTalk(text: string, nextId: () => number): Talk {
  const speakers = new Map<string, string>();
  const segments: Segment[] = [];
  let at = 0;
  for (const line of text.split(/\n+/)) {
    const [, clock, name, said] = LINE.exec(line.trim()) ?? [];
    if (!said) continue;
    if (name && !speakers.has(name)) speakers.set(name, `speaker_${speakers.size + 1}`);
    const startMs = clock ? msOf(clock) : at;
    at = startMs + said.length * MS_A_CHARACTER;
    const speaker = name ? (speakers.get(name) ?? null) : null;
    segments.push({ id: nextId(), seq: segments.length + 1, startMs, endMs: at, speaker, text: said });
  }
  return { speakers: [...speakers].map(([name, id]) => ({ id, name })), segments };
}
