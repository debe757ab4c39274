// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { Person } from '../../server/chatAdapters/records';
import { presenceTooltipLines } from './presenceTooltipLines';
import { UserRow, type UserRowProps } from './UserRow';

/**
 * Counted back from now, so that texts such as "Active 5 minutes ago" are right whenever the tests
 * run.
 */
const minutesAgo = (minutes: number) => Date.now() - minutes * 60_000;
const status = { emoji: '🌴', statusMessage: null, statusExpireTime: null, statusSetTime: null };
/**
 * The displayed time depends on the time zone, so the patterns below only require a digit in it.
 */
const until = { ...status, statusExpireTime: Date.UTC(2030, 0, 1, 15) };

// An online person gets no line about their last activity, while 180 minutes offline become
// "Offline for 3 hours". Without an expiry time, a custom status adds "Status set on:", even if
// its emoji is null.
it.each<[onlineState: string, custom: object | null, active: number | null, lines: Array<string | RegExp>]>([
  ['0_ONLINE_BUSY', until, null, [/^Do Not Disturb \(until .*\d.*\)$/]],
  ['0_ONLINE_BUSY', { ...status, emoji: null }, null, ['Do Not Disturb', 'Status set on:']],
  ['1_IDLE', until, minutesAgo(5), [/^Until .*\d/, 'Active 5 minutes ago']],
  ['0_ONLINE_MOBILE', null, minutesAgo(5), ['Active 5 minutes ago']],
  ['1_IDLE', null, null, ['Active ']],
  ['0_ONLINE', status, null, ['Status set on:']],
  ['0_ONLINE', null, minutesAgo(5), []],
  ['9_OFFLINE', null, minutesAgo(180), ['Offline for 3 hours']],
  ['9_OFFLINE', null, null, []],
])(
  'shows a tooltip for the presence %s and the status %j, last active at %s',
  (onlineState, customStatusData, lastActiveAt, lines) => {
    const person = { onlineState, customStatusData, lastActiveAt } as Person;
    expect(presenceTooltipLines(person)).toEqual(
      lines.map((line) => (typeof line === 'string' ? line : expect.stringMatching(line))),
    );
  },
);

/**
 * The name contains an HTML entity, which the row must show as a plain "&".
 */
const ana = { id: 8, name: 'Ana &amp; Co', statusMsg: 'On the road', onlineState: '0_ONLINE' } as Person;

// `textContent` joins the parts without spaces: "Ana & Co", "See you" and the unread count 3
// become "Ana & CoSee you3". "Online On Mobile" is the name of a presence and no status of her
// own, so the label for `0_ONLINE` replaces it.
it.each<[what: string, Partial<UserRowProps>, text: string, flag: string | undefined]>([
  ['with their status while the app is connected', { isConnectedToSocket: true }, 'Ana & CoOn the road', 'onlineFlag'],
  ['as offline while the app is not connected', {}, 'Ana & CoOffline', 'offlineFlag'],
  [
    'without a status text that only repeats the presence',
    { user: { ...ana, statusMsg: 'Online On Mobile' }, isConnectedToSocket: true },
    'Ana & CoOnline',
    'onlineFlag',
  ],
  [
    'with a preview of the chat instead of the status',
    { previewText: 'See you', isConnectedToSocket: true, unreadCount: 3 },
    'Ana & CoSee you3',
    'onlineFlag',
  ],
  ['whose chat is marked as unread', { hidePresence: true, isUnread: true }, 'Ana & CoNew', undefined],
  ['without a name while it is unknown', { user: {} }, '', undefined],
])('in a list, shows a person %s', async (_, props, text, flag) => {
  await pageForTest()(
    <main>
      <UserRow user={ana} {...props} />
    </main>,
  );
  const shown = document.querySelector('main');
  // Text inside the avatar's image would otherwise count as text of the row.
  shown?.querySelector('svg')?.remove();
  expect(shown?.textContent).toBe(text);
  // Undefined means that no element has a presence flag, either because presence is hidden or
  // because no row is drawn for a person without an ID.
  expect(shown?.querySelector('.presenceFlag')?.classList.contains(flag ?? '')).toBe(flag ? true : undefined);
});
