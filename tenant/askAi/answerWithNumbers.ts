/*
 * Turns a request for a chart, table or dashboard into counts of the messages that the person can
 * read. The messages are read once and then grouped by chat, by author and by day, so all parts of
 * the answer rest on the same list. The wording of the request decides which of the prepared
 * components are sent. The same sentence serves as the text, the first component and the fallback.
 */
import { DAY_MS } from '../../common/durations';
import { displayName } from '../chat/roomPayload';
import type { Message } from '../company/records';
import { readableMessages } from './answerFromChats';
import type { Answerer } from './planAnswer';

const MOST_PLACES = 12;
const DAYS = 14;

function countBy(messages: readonly Message[], nameOf: (message: Message) => string): [string, number][] {
  const counts = new Map<string, number>();
  for (const message of messages) counts.set(nameOf(message), (counts.get(nameOf(message)) ?? 0) + 1);
  // The sort is stable, so names with equal counts stay in the order in which they first appeared.
  // The limit comes after the sort and therefore drops the smallest counts.
  return [...counts].sort(([, one], [, other]) => other - one).slice(0, MOST_PLACES);
}

const chart = (type: string, title: string, counts: readonly [string, number][]) => ({
  type: 'chart',
  props: {
    chart_type: type,
    title,
    labels: counts.map(([label]) => label),
    datasets: [{ label: 'Messages', data: counts.map(([, count]) => count) }],
  },
});

/** Answers a request for a chart, table or dashboard with numbers about the messages that the user can read. */
export const answerWithNumbers: Answerer = ({ company, person, text, room, threadRoot }) => {
  // Only whole words count, so "charts" does not match. `asked` is the first match in the text and
  // picks the layout below: "a table for my dashboard" gives the table.
  const [asked] = /\b(?:chart|graph|table|dashboard)\b/i.exec(text) ?? [];
  if (!asked) return null;
  const messages = readableMessages(company, person, { room, threadRoot });
  const places = countBy(messages, (message) => displayName(message.room, person));
  const people = countBy(messages, ({ author }) => author.name);
  // Days are whole UTC days since the epoch, because the time is divided without regard to a time
  // zone.
  const today = Math.floor(company.now() / DAY_MS);
  const days = Array.from({ length: DAYS }, (_, index): [string, number] => {
    // Runs from the oldest day to today: index 0 gives `today - 13` and index 13 gives `today`.
    // Days without messages stay in the list with a count of 0, so the line has no gaps.
    const day = today - DAYS + 1 + index;
    const count = messages.filter(({ createdAt }) => Math.floor(createdAt / DAY_MS) === day).length;
    // Keeps month and day of the ISO date, for example "03-09" from "2024-03-09T00:00:00.000Z".
    return [new Date(day * DAY_MS).toISOString().slice(5, 10), count];
  });
  const bars = chart('bar', 'Messages by chat', places);
  const line = chart('line', 'Messages by day', days);
  const table = {
    type: 'data_table',
    props: { caption: 'Who writes most', columns: ['Name', 'Messages'], rows: people },
  };
  const metrics = {
    type: 'metric_list',
    props: {
      metrics: [
        {
          label: 'Messages',
          value: messages.length,
          trend: (days.at(-1)?.[1] ?? 0) > (days.at(-2)?.[1] ?? 0) ? 'up' : 'down',
        },
        { label: 'People', value: new Set(messages.map(({ author }) => author)).size },
      ],
    },
  };
  const how = { type: 'reasoning_summary', props: { summary: 'I counted the messages that **you** may read.' } };
  const parts = () => {
    if (/dashboard/i.test(asked)) return [metrics, bars, line, table, how];
    if (/table/i.test(asked)) return [table, how];
    // Looks at the whole request here, not just at `asked`, so "a chart of messages by day" gives
    // the line and "a chart" gives the bars.
    return [/\b(?:line|day|days|time)\b/i.test(text) ? line : bars, how];
  };
  // `people` is sorted by count, so its first entry is the most active author. It is empty when
  // there are no messages, hence "nobody".
  const words = `You can read ${messages.length} messages. Most were written by ${people[0]?.[0] ?? 'nobody'}.`;
  return {
    steps: [{ tool: 'count_messages', message: 'Counting messages' }],
    text: words,
    metadata: {
      provenance: { kind: 'computed' },
      ui_response: {
        components: [{ type: 'markdown_block', props: { content: words } }, ...parts()],
        fallback_text: words,
      },
    },
  };
};
