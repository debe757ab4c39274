// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { Conf } from '../../foundation/config/Conf';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { recordReactionUsage } from '../reactions/reactionUsage';
import { buildMessageMenu } from './buildMessageMenu';
import { MessageHoverToolbar, type MessageHoverToolbarProps } from './MessageHoverToolbar';
import type { TickedMessage } from './MessageTimeStatus';

/**
 * These two spies sit at module level because `given` hands the same functions to the toolbar in
 * the tests, which then read the recorded calls.
 */
const onEmojiClick = vi.fn();
const onMenuAction = vi.fn();
/**
 * Base props that the tests spread and then override. User 7, who gave the reaction B here, is
 * also the user logged in by `beforeEach`, so B counts as the user's own reaction.
 */
const given: MessageHoverToolbarProps = {
  msg: aMessage({ reactions: [{ key: 'B', user_ids: [7] }] }),
  visible: true,
  isOwnMessage: true,
  floating: true,
  menuEntries: buildMessageMenu({ canCopyLink: true, canRemind: true }),
  onMenuAction,
  onMenuOpenChange: vi.fn(),
  enableReaction: true,
  reactionPickerOpen: false,
  onReactionPickerOpenChange: vi.fn(),
  onEmojiClick,
};

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const named = (name: string) => find(`[title="${name}"], [aria-label="${name}"]`);
/**
 * Awaiting `act` lets React finish its updates before the next lookup. A null element is skipped
 * silently, so a missing button shows up in the expectation that follows and not here.
 */
const click = (element: HTMLElement | null) => act(async () => element?.click());
/**
 * Buttons without a `title` are listed by their text, so the list shows each button in document
 * order.
 */
const titles = () => [...document.querySelectorAll('button')].map(({ title, textContent }) => title || textContent);

beforeEach(() => {
  // jsdom has no `ResizeObserver`, so components that create one would throw without this stub.
  // Its methods do nothing, which means that no size change is ever reported.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  const conf = new Conf();
  // Four reactions are configured so that the first test can tell which of them the toolbar leaves
  // out.
  conf.merge({
    reactionsConfig: ['A', 'B', 'C', 'D'].map((key) => ({ key, label: key })),
    ReactionsAcceptAnyEmoji: true,
  });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, conf }));
});

it('offers the user’s most frequent reactions first in the toolbar of a message', async () => {
  // One recorded use moves D in front of the configured order A, B, C, D. The toolbar has room for
  // three, so D, A and B appear and C is left out.
  recordReactionUsage(7, 'D');
  const draw = pageForTest();
  await draw(<MessageHoverToolbar {...given} visible={false} />);
  expect(titles()).toEqual([]);
  await draw(<MessageHoverToolbar {...given} />);
  expect(titles()).toEqual(['D', 'A', 'B', 'Add reaction', 'More Actions']);
  // B already has user 7 in `user_ids`, so clicking it asks for `remove`. Nobody has given A, so
  // clicking it asks for `add`.
  await click(named('B'));
  await click(named('A'));
  expect(onEmojiClick.mock.calls).toEqual([
    ['B', 'remove'],
    ['A', 'add'],
  ]);
});

// Each row gives a description, changes to the message, changes to the props, and the expected
// label. Null means that no status icon is drawn.
it.each<[string, Partial<TickedMessage>, Partial<MessageHoverToolbarProps>, string | null]>([
  ['a message to oneself that is still being sent', { isDelivered: null }, { hideStatus: true }, 'Sending…'],
  ['a message to oneself', { isDelivered: true }, { hideStatus: true }, null],
  ['a message that somebody in a group has seen', { isDelivered: true, isSeen: true }, {}, 'Delivered'],
  ['a message that the other person has seen', { isDelivered: true, isSeen: true, isGroupChat: false }, {}, 'Seen'],
  ['a message that has reached a device', { isDelivered: true, isDeliveredToDevice: true }, {}, 'Delivered'],
  ['a message that has reached only the server', { isDelivered: true }, {}, 'Sent'],
  ['a message that failed', { isSendFailed: true }, {}, 'Send Failed'],
  ['somebody else’s message', { isDelivered: true }, { isOwnMessage: false }, null],
])('shows the right delivery state for %s', async (_what, fields, props, status) => {
  await pageForTest()(<MessageHoverToolbar {...given} {...props} msg={{ ...given.msg, ...fields }} />);
  // A missing icon gives undefined, which `?? null` turns into the null used in the table.
  expect(find('[role="img"]')?.getAttribute('aria-label') ?? null).toBe(status);
});

it('when new reactions are not allowed, the user can still remove their own', async () => {
  const draw = pageForTest();
  await draw(<MessageHoverToolbar {...given} canAddReactions={false} reactionPickerOpen />);
  // With adding switched off, the open picker still offers B, the one reaction that user 7 can
  // take back. A, C and D are gone.
  expect([...document.querySelectorAll('[role="toolbar"] button')].map((option) => option.textContent)).toEqual(['BB']);
  // This message has no reaction to take back, and a separator alone is no reason for a menu
  // button, so no button remains.
  await draw(
    <MessageHoverToolbar {...given} canAddReactions={false} msg={aMessage()} menuEntries={[{ type: 'separator' }]} />,
  );
  expect(titles()).toEqual([]);
});

it('calls `onMenuAction` with the chosen entry of the menu or of a submenu', async () => {
  await pageForTest()(<MessageHoverToolbar {...given} />);
  await click(named('More Actions'));
  await click(find('[data-testid="message-copy-link"]'));
  // The menu is opened a second time for the second choice. The reminder times are in a submenu,
  // so its parent entry has to be clicked first.
  await click(named('More Actions'));
  const more = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')].find(({ textContent }) =>
    textContent?.startsWith('Remind'),
  );
  await click(more ?? null);
  await click(find('[data-testid="message-remind-in-1-hour"]'));
  // Just `action` and `preset` are compared. An entry without a preset, such as copying the link,
  // gives undefined there.
  expect(onMenuAction.mock.calls.map(([{ action, preset }]) => [action, preset])).toEqual([
    ['copy_link', undefined],
    ['remind', 'in_1_hour'],
  ]);
});

it('does not change the entries of an open menu when the message changes', async () => {
  const draw = pageForTest();
  // The prefix match `^=` also finds roles such as `menuitemcheckbox`, not just plain `menuitem`.
  const entries = () => [...document.querySelectorAll('[role^="menuitem"]')].map(({ textContent }) => textContent);
  await draw(<MessageHoverToolbar {...given} menuEntries={buildMessageMenu({ canCopyMessage: true })} />);
  await click(named('More Actions'));
  expect(entries()).toEqual(['Copy message']);
  await draw(<MessageHoverToolbar {...given} />);
  expect(entries()).toEqual(['Copy message']);
  // The first click closes the menu and the second opens it again, which is when the new entries
  // are taken over.
  await click(named('More Actions'));
  await click(named('More Actions'));
  expect(entries()).toContain('Copy link');
});
