import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { chatPayload } from '../renderer/server/chatAdapters/testRecords';
import { openBuiltPage } from './openBuiltPage';
import type { Subject } from './page/index';

let page: Page;

function roomsResponse(count: number): string {
  const rooms = Array.from({ length: count }, (_, id) => chatPayload({ id: id + 1 }));
  return JSON.stringify({ rooms, meta: { current_page: 1, per_page: count, total_count: count, total_pages: 1 } });
}

/** JSON responses, keyed by the number of rooms that they contain. Cached, so that creating them isn't measured. */
const responses = new Map<string, string>();

beforeAll(async () => {
  const respond = ({ searchParams }: URL) => {
    const count = searchParams.get('per_page') ?? '0';
    if (!responses.has(count)) responses.set(count, roomsResponse(Number(count)));
    return responses.get(count) ?? '';
  };
  // The client's styles only work in its complete layout, so this page is built without them. `chatList.tsx` adds the
  // few styles that the chat list needs.
  const built = await openBuiltPage('./page/index.ts', respond, { isStyled: false });
  page = built.page;
  return built.close;
});

const subjects: Array<[Subject, rounds: number]> = [
  ['requests', 7],
  ['adapters', 9],
  ['events', 5],
  ['bodies', 41],
  ['chatList', 5],
];

it.each(subjects)('measures the speed of one part of the client: %s', async (subject, rounds) => {
  const lines = await page.evaluate(([name, count]) => measure(name, count), [subject, rounds] as const);
  for (const line of lines) console.log(line);
});
