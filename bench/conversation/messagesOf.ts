import { MINUTE_MS } from '../../common/durations';
import { messagePayload } from '../../renderer/server/chatAdapters/testRecords';
import type { Payload } from '../../renderer/server/chatAdapters/valueRules';

/** Typical messages: most are short and plain, and few are formatted. */
const texts = [
  'Sounds good, thanks!',
  'Could you have a look at the report before we meet? The numbers of the last quarter seem to be off by a bit.',
  'ok',
  'The release went out without errors.\nEverything is green, and nobody has complained so far 🎉',
  '@[Ann Lee](mention:5) are you around?',
  'See https://example.com/reports/2024?view=all for the details.',
  'I am on it. It will take me until the afternoon, since the tests have to run first.',
  'Please read this **before Friday**, it matters.',
  'Yes, let us talk tomorrow at 3pm.',
  'That is what I thought as well, but then the customer came back and wanted to have it the other way round.',
];
const AUTHORS = 6;
const EVERY_MS = 7 * MINUTE_MS;

/** Returns the last messages of a room in the server's format, oldest first. */
export const messagesOf = (roomId: number, count: number): Payload[] =>
  Array.from({ length: count }, (_, index) => {
    const author = 7 + ((index >> 1) % AUTHORS);
    return messagePayload({
      id: roomId * 100_000 + index + 1,
      room_id: roomId,
      user_id: author,
      user_name: `Person ${author}`,
      client_uuid: null,
      body: `${texts[index % texts.length]} (${index + 1})`,
      created_at: Date.now() - (count - index) * EVERY_MS,
    });
  });

/** Returns the response to a request of the page: the latest messages of a room, or empty lists for anything else. */
export function responseTo(address: string, count: number): string {
  const room = /\/rooms\/(\d+)\/messages\b/.exec(address)?.[1];
  const nothing = { members: [], pins: [], messages: [] };
  return JSON.stringify(room ? { messages: messagesOf(Number(room), count), has_more: false } : nothing);
}
