// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../foundation/testing/pageForTest';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { useThreadAnnouncer } from './useThreadAnnouncer';

/**
 * The default author is user 2, so these replies count as another person's for the current user 7.
 */
const reply = (id: string, more: Partial<ThreadMessage> = {}) =>
  ({ id, userId: 2, userName: 'Lena', isSystemMsg: false, clientUuid: null, ...more }) as ThreadMessage;

function Said({ replies }: { replies: ThreadMessage[] }) {
  const { text, count } = useThreadAnnouncer(true, replies, 7);
  return <p>{`${count} ${text}`}</p>;
}

it('announces another user’s new reply to screen readers, but no older replies that are loaded later', async () => {
  const draw = pageForTest();
  const said = () => document.querySelector('p')?.textContent;
  const own = reply('own', { userId: 7, clientUuid: 'u', pending: true });
  await draw(<Said replies={[reply('b'), own]} />);
  expect(said()).toBe('0 ');
  // Reply "a" stands before the known "b", so the search for new replies starts at index 1 and
  // passes over it.
  await draw(<Said replies={[reply('a'), reply('b'), own]} />);
  expect(said()).toBe('0 ');
  // Now "a" is known too, and "c" follows it, so the count rises from 0 to 1.
  await draw(<Said replies={[reply('a'), reply('b'), reply('c'), own]} />);
  expect(said()).toBe('1 New reply from Lena');
});
