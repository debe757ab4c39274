/*
 * Answers a question by quoting the lines of the notes that share the most words with it.
 * `placesIn` scores spoken segments and written lines alike, and the best three become both the
 * answer and its numbered citations. The answer is streamed as events in pieces, and a final event
 * repeats it whole with the citations.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { htmlToText } from './htmlToText';
import { type Note, nextNotepadId } from './notes';

interface Asked {
  notes: readonly Note[];
  question: string;
  by: Person;
  /** The note in which the question and its answer are stored. Null when the question wasn't asked in a note. */
  kept: Note | null;
}

interface Place {
  note: Note;
  text: string;
  segmentId: number | null;
  seconds: number | null;
  worth: number;
}

const MOST_PLACES = 3;
const WORD_MS = 35;

/**
 * Words under four characters don't count, and repeats count once: "Who calls the landlord?" gives
 * "calls" and "landlord".
 */
const wordsOf = (text: string) => new Set(text.toLowerCase().match(/[\p{L}\p{N}]{4,}/gu) ?? []);

function placesIn(note: Note, asked: ReadonlySet<string>): Place[] {
  const spoken = note.segments.map(({ id, startMs, text }) => ({ text, segmentId: id, seconds: startMs / 1000 }));
  const written = htmlToText(note.html)
    .split('\n')
    .map((text) => ({ text, segmentId: null, seconds: null }));
  return [...spoken, ...written].flatMap((place) => {
    const worth = [...wordsOf(place.text)].filter((word) => asked.has(word)).length;
    return worth > 0 ? [{ note, ...place, worth }] : [];
  });
}

/** Finds sentences that match the question, and streams them word by word. */
export async function* answerQuestion(company: Company, { notes, question, by, kept }: Asked): AsyncGenerator<string> {
  const asked = wordsOf(question);
  // The sort is stable, so equal scores keep the order of the notes, with speech before written
  // lines.
  const places = notes
    .flatMap((note) => placesIn(note, asked))
    .sort((one, other) => other.worth - one.worth)
    .slice(0, MOST_PLACES);
  const lines = places.map(({ text }, index) => `${text} [${index + 1}]`);
  const answer = lines.length > 0 ? lines.join('\n\n') : 'I could not find anything about this in your notes.';
  const citations = places.map(({ note, text, segmentId, seconds }, index) => ({
    index: index + 1,
    meeting_id: note.id,
    meeting_title: note.title ?? 'Untitled note',
    excerpt: text,
    text,
    transcript_segment_id: segmentId,
    t: seconds,
  }));
  // Each piece keeps the space after its word, so the blank lines between quotes survive.
  for (const piece of answer.match(/\S+\s*/g) ?? []) {
    yield `data: ${JSON.stringify({ type: 'delta', text: piece })}\n\n`;
    // The unreferenced timer doesn't keep the process alive.
    await wait(WORD_MS, undefined, { ref: false });
  }
  const messageId = nextNotepadId(company);
  // Reached only when the reader has taken every piece, so an abandoned answer isn't stored.
  if (kept) {
    const at = company.now();
    const earlier = kept.questions.get(by) ?? [];
    kept.questions.set(by, [
      ...earlier,
      { id: nextNotepadId(company), role: 'user', content: question, citations: [], at },
      { id: messageId, role: 'assistant', content: answer, citations, at },
    ]);
  }
  const grounded = places.length > 0;
  const facts = { model: 'stand-in', usage: null, grounded, coverage_pct: grounded ? 100 : 0, freshness: null };
  const complete = { type: 'complete', message_id: messageId, answer, citations, ...facts };
  yield `data: ${JSON.stringify(complete)}\n\n`;
}
