/*
 * Answers texts that ask for a full, long or detailed report, and returns null for others. It goes
 * round the user's chats that have messages and adds a section for each, starting again with the
 * first chat if the text is still too short. The length is checked only between sections, so the
 * last one can exceed the limit.
 */
import { cutText } from '../../common/cutText';
import { isMasked } from '../chat/messagePayload';
import { displayName } from '../chat/roomPayload';
import { roomsOf } from '../chat/rooms';
import type { Answerer } from './planAnswer';

const REPORT_CHARS = 20_000;
const MOST_QUOTED_CHARS = 300;

const ASKS_FOR_REPORT = /\b(?:full|long|detailed) (?:report|overview|answer)\b/i;

/**
 * Mentions and links shrink to their label: `@[Lena](mention:4)` becomes "Lena", and
 * `#[plans](room:2)` becomes "#plans".
 */
const oneLine = (text: string) =>
  cutText(
    text
      .replace(/@?(#?)\[([^\]]*)\]\([^)]*\)/g, '$1$2')
      .replace(/\s+/g, ' ')
      .trim(),
    MOST_QUOTED_CHARS,
  );

/**
 * Writes a very long answer: describes one of the user's chats after the other, until the text has `REPORT_CHARS`
 * characters.
 */
export const writeReport: Answerer = ({ company, person, text }) => {
  if (!ASKS_FOR_REPORT.test(text)) return null;
  const rooms = roomsOf(company, person).filter(({ messages }) => messages.length > 0);
  let report = 'Here is what your chats say, one by one.';
  for (let round = 0; rooms.length > 0 && report.length < REPORT_CHARS; round++) {
    const room = rooms[round % rooms.length];
    const said =
      room?.messages.filter((message) => !message.system && message.text && !isMasked(message, person)) ?? [];
    const authors = [...new Set(said.map(({ author }) => author.name))];
    if (!room || authors.length === 0) {
      // Chats without readable messages add nothing to the length, so without this exit the loop
      // could run forever. With three such chats, rounds 0 to 2 skip them and round 3 stops.
      if (round >= rooms.length) break;
      continue;
    }
    const rows = authors.map((name) => `| ${name} | ${said.filter(({ author }) => author.name === name).length} |`);
    const latest = said.slice(-6).map((message) => `- **${message.author.name}**: ${oneLine(message.text)}`);
    report += [
      `\n\n## ${round + 1}. ${displayName(room, person)}`,
      `${authors.join(', ')} wrote ${said.length} messages here. The latest of them:`,
      latest.join('\n'),
      ['| Who | Messages |', '| --- | ---: |', ...rows].join('\n'),
    ].join('\n\n');
  }
  const steps = [{ tool: 'read_rooms', message: `Reading ${rooms.length} chats` }];
  return { steps, text: report, metadata: { provenance: { kind: 'computed' } } };
};
