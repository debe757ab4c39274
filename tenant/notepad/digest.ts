import { DAY_MS } from '../../common/durations';
import type { Person } from '../company/records';
import type { ActionItem, OutlineBlock, Segment, WriteUp } from './notes';
import { typedBlock } from './typedLines';

const DECIDED = /\b(decided|decision is|agreed|we(?:'ll| will) go with|let's go with|settled on|approved)\b/i;
const RISKY =
  /\b(risk|worried|worry|concern(?:ed)?|problem|might not|late|delay(?:ed)?|blocked|missing|too expensive)\b/i;
const PROMISED =
  /\b(?:I(?:'ll| will| can)|(?:can|could) you|please|needs? to|has to|have to|must|action item)\b(?!.*\?\s*no\b)/i;
const FIRST_PERSON = /\bI(?:'ll| will| can)\b/;
const COMMON = new Set(
  `about after again also because been before being between both could did does doing done down each even every first from
good have here into just know last like little long look made make many maybe more most much need next only other over people
really right same should since some something still such sure take than that their them then there these they thing things
think this those three through today tomorrow very want week well were what when where which while will with without work
would year your yours yesterday going great have it's let's we'll that's thank thanks`.split(/\s+/),
);

interface Sentence {
  text: string;
  seq: number;
  startMs: number;
  speaker: string | null;
}

/** Splits a transcript into sentences. Each keeps its time and speaker. */
export const sentencesOf = (segments: readonly Segment[]): Sentence[] =>
  segments.flatMap(({ text, seq, startMs, speaker }) =>
    text
      // Dots in numbers and addresses, such as "45.90", don't end a sentence.
      .split(/(?<=[.!?])\s+|\n/)
      .map((sentence) => sentence.trim())
      .filter((sentence) => sentence.length > 2)
      .map((sentence) => ({ text: sentence, seq, startMs, speaker })),
  );

const wordsOf = (text: string) => text.toLowerCase().match(/[\p{L}’']{4,}/gu) ?? [];

function weighWords(sentences: readonly Sentence[]): Map<string, number> {
  const weights = new Map<string, number>();
  for (const word of sentences.flatMap(({ text }) => wordsOf(text))) {
    if (!COMMON.has(word)) weights.set(word, (weights.get(word) ?? 0) + 1);
  }
  return weights;
}

/** Returns the most important sentences in their original order. */
function pickTelling(sentences: readonly Sentence[], weights: ReadonlyMap<string, number>, count: number): Sentence[] {
  const worth = ({ text }: Sentence) => {
    const words = wordsOf(text);
    return words.reduce((sum, word) => sum + (weights.get(word) ?? 0), 0) / Math.sqrt(words.length + 4);
  };
  const best = sentences.toSorted((one, other) => worth(other) - worth(one)).slice(0, count);
  return sentences.filter((sentence) => best.includes(sentence));
}

const anchorOf = ({ seq, startMs }: Sentence) => ({ seq, start_ms: startMs });

const SENTENCES_A_HEADING = 9;
const BULLETS = 3;

function outlineOf(
  sentences: readonly Sentence[],
  weights: ReadonlyMap<string, number>,
  summary: string,
  typed: readonly string[],
  headings: readonly string[],
): OutlineBlock[] {
  const blocks: OutlineBlock[] = [
    { id: 'b0', kind: 'summary', text: summary, source: 'ai', anchors: [] },
    // The user's own notes come after the summary, and before the topics of the transcript.
    ...typed.map(typedBlock),
  ];
  const size = headings.length > 0 ? Math.ceil(sentences.length / headings.length) : SENTENCES_A_HEADING;
  for (let start = 0; start < sentences.length; start += size) {
    const part = sentences.slice(start, start + size);
    const [topic] = [...weighWords(part)].sort((one, other) => other[1] - one[1])[0] ?? ['talk'];
    const heading = `b${start + 1}`;
    const children = pickTelling(part, weights, BULLETS).map(
      (sentence, place): OutlineBlock => ({
        id: `${heading}-${place}`,
        kind: 'bullet',
        text: sentence.text,
        source: 'ai',
        anchors: [anchorOf(sentence)],
      }),
    );
    const text = headings[start / size] ?? topic.charAt(0).toUpperCase() + topic.slice(1);
    const [first] = part;
    blocks.push({
      id: heading,
      kind: 'heading',
      text,
      source: 'ai',
      anchors: first ? [anchorOf(first)] : [],
      children,
    });
  }
  return blocks;
}

const DAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

/**
 * Returns the date that "tomorrow" or a weekday means in a sentence, counted from the day of the meeting. Null when the
 * sentence mentions no day.
 */
function dueDay(text: string, from: number): string | null {
  const named = text.toLowerCase();
  const weekday = DAYS.findIndex((day) => named.includes(day));
  const today = new Date(from).getUTCDay();
  const ahead = named.includes('tomorrow') ? 1 : weekday >= 0 ? (weekday - today + 7) % 7 || 7 : null;
  return ahead === null ? null : new Date(from + ahead * DAY_MS).toISOString().slice(0, 10);
}

type FoundItem = Pick<ActionItem, 'title' | 'assignee' | 'dueOn' | 'kind'>;

/**
 * Creates an action item from a sentence. Assigns it to the person who is named in the sentence, or else to the speaker
 * who says "I will".
 */
function itemOf(sentence: Sentence, people: readonly Person[], speakerName: string | null, at: number): FoundItem {
  const firstName = ({ name }: Person) => name.split(' ')[0] ?? name;
  const named = people.find((person) => new RegExp(`\\b${firstName(person)}\\b`, 'i').test(sentence.text));
  const speaker = FIRST_PERSON.test(sentence.text) ? people.find(({ name }) => name === speakerName) : undefined;
  const kind = /\bmust|has to|have to\b/i.test(sentence.text) ? 'hard' : 'soft';
  return { title: sentence.text, assignee: named ?? speaker ?? null, dueOn: dueDay(sentence.text, at), kind };
}

const TITLE_WORDS = 8;

/** Creates a title for a meeting that has none. Null when nothing was said. */
function titleOf(sentences: readonly Sentence[], weights: ReadonlyMap<string, number>): string | null {
  const [telling] = pickTelling(sentences, weights, 1);
  const words = telling?.text.replace(/[.!?,;]+$/, '').split(/\s+/) ?? [];
  return words.length > TITLE_WORDS ? `${words.slice(0, TITLE_WORDS).join(' ')} …` : words.join(' ') || null;
}

export interface Digest extends WriteUp {
  title: string | null;
  items: FoundItem[];
}

interface Talk {
  segments: readonly Segment[];
  speakers: readonly { id: string; name: string }[];
  people: readonly Person[];
  at: number;
  /** Lines that users have written in the note. */
  typed?: readonly string[];
  /** Headings of the template. By default, each heading is the most important word of its part. */
  headings?: readonly string[];
}

const SUMMARY_SENTENCES = 4;
const MOST_LISTED = 6;

/** Summarizes a transcript by quoting its most important sentences. */
export function digest({ segments, speakers, people, at, typed = [], headings = [] }: Talk): Digest {
  const sentences = sentencesOf(segments);
  const weights = weighWords(sentences);
  const matching = (pattern: RegExp) =>
    sentences
      .filter(({ text }) => pattern.test(text))
      .slice(0, MOST_LISTED)
      .map(({ text }) => text);
  const summary = pickTelling(sentences, weights, SUMMARY_SENTENCES)
    .map(({ text }) => text)
    .join(' ');
  const promises = sentences.filter(({ text }) => PROMISED.test(text) && !text.endsWith('?')).slice(0, MOST_LISTED);
  return {
    title: titleOf(sentences, weights),
    summary,
    decisions: matching(DECIDED),
    risks: matching(RISKY),
    themes: [...weights]
      .sort((one, other) => other[1] - one[1])
      .slice(0, 4)
      .map(([word]) => word),
    outline: outlineOf(sentences, weights, summary, typed, headings),
    items: promises.map((sentence) =>
      itemOf(sentence, people, speakers.find(({ id }) => id === sentence.speaker)?.name ?? null, at),
    ),
  };
}
