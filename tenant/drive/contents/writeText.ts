/*
 * Builds filler text of a requested byte size from a seed. The file ending selects a format, whose
 * line function is called with a rising index until the next piece no longer fits. All random
 * picks come from one generator in a fixed order, so adding or reordering a pick changes the text
 * that a seed gives.
 */
import { Chance } from '../../demoData/chance';

const subjects = ['tents', 'sleeping bags', 'the spring catalogue', 'returns', 'the Denver store', 'repairs'];
const things = ['tent', 'stove', 'rope', 'lantern', 'backpack', 'raincoat', 'compass', 'hammock', 'bottle', 'map'];
const people = ['Lena', 'Noah', 'Amara', 'Priya', 'Tomás', 'Chloé', 'Ivan', 'Karim'];
const sentences = [
  'The numbers for $ are better than last month.',
  'Customers keep asking about $ in the stores.',
  'We agreed to look at $ again after the fair in Munich.',
  'The supplier says that $ will be delayed by a week.',
  '& has the details about $ and will send them around.',
  'Nobody has looked at $ since the summer.',
  'There are three open questions about $, and & knows two of the answers.',
  'Please ask & before you change anything here.',
  'The budget for $ ends in March.',
  'What we learned: start early, write it down, ask the warehouse.',
];

function writeSentence(chance: Chance, subject: string): string {
  // The person is drawn even when the sentence has no &, so every sentence uses the same number of
  // picks. Only the first $ and the first & are replaced.
  return chance.pick(sentences).replace('$', subject).replace('&', chance.pick(people));
}

interface Writing {
  head?: string;
  line(chance: Chance, subject: string, index: number): string;
  tail?: string;
}

const prose: Writing = {
  line: (chance, subject, index) => `${writeSentence(chance, subject)}${index % 4 === 3 ? '\n\n' : ' '}`,
};

/**
 * Days start at 10, so they need no padding, and stay below 28, so they exist in every month.
 */
const date = (chance: Chance) => `2026-${String(1 + chance.below(12)).padStart(2, '0')}-${10 + chance.below(18)}`;
const code = (start: string, comment: string): Writing => ({
  line: (chance, subject, index) =>
    `${comment} ${writeSentence(chance, subject)}\n${start.replace('NAME', `${chance.pick(things)}${index}`).replace('VALUE', String(chance.below(900)))}\n\n`,
});

const writings: Record<string, Writing> = {
  md: {
    // Every sixth piece is a heading: index 12 gives heading number 3, followed by five bullets.
    line: (chance, subject, index) =>
      index % 6 === 0 ? `## ${chance.pick(things)} ${index / 6 + 1}\n\n` : `- ${writeSentence(chance, subject)}\n`,
  },
  csv: {
    head: 'date;item;sold;price\n',
    line: (chance) => `${date(chance)};${chance.pick(things)};${chance.below(90)};${10 + chance.below(300)}.00\n`,
  },
  json: {
    head: '[\n',
    // The comma comes before each entry except the first, so the list can stop after any entry and
    // still be valid JSON.
    line: (chance, _, index) =>
      `${index ? ',\n' : ''}  { "item": "${chance.pick(things)}", "day": "${date(chance)}", "sold": ${chance.below(90)} }`,
    tail: '\n]\n',
  },
  log: {
    line: (chance, _, index) =>
      `${date(chance)}T08:${10 + (index % 50)}:00Z box ${1000 + chance.below(9000)} ${chance.pick(things)} scanned\n`,
  },
  ts: code('export const NAME = VALUE;', '//'),
  py: code('NAME = VALUE', '#'),
  css: { line: (chance, _, index) => `.${chance.pick(things)}-${index} {\n  margin: ${chance.below(40)}px;\n}\n` },
  html: {
    head: '<!doctype html>\n<title>Draft</title>\n',
    line: (chance, subject) => `<p>${writeSentence(chance, subject)}</p>\n`,
  },
};

/** Generates a text with exactly `size` bytes. With the same seed, a longer text begins with the same words. */
export function writeText(ending: string, seed: number, size: number): string {
  const { head = '', line, tail = '' } = writings[ending] ?? prose;
  const chance = new Chance(seed);
  const subject = chance.pick(subjects);
  const pieces = [head];
  // Counts bytes, not characters, because names such as “Tomás” take more bytes than letters. The
  // tail's space is reserved before any line is added.
  let room = size - Buffer.byteLength(head + tail);
  for (let index = 0; room > 0; index += 1) {
    const next = line(chance, subject, index);
    const length = Buffer.byteLength(next);
    // With 30 bytes left and a 45-byte piece, the loop ends and 30 spaces fill the gap before the
    // tail.
    if (length > room) break;
    pieces.push(next);
    room -= length;
  }
  return pieces.join('') + ' '.repeat(Math.max(room, 0)) + tail;
}
