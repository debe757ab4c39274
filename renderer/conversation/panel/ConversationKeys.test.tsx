// @vitest-environment jsdom
import { act, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, it, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { createChatRecord } from '../../chats/store/createChatRecord';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { Message } from '../../server/chatAdapters/records';
import { registerList } from '../list/rowElementOf';
import { editLastMessage } from '../row/editing/editLastMessage';
import { createMessageRecord } from '../store/createMessageRecord';
import { addMessages } from '../store/messageUpdates';
import { ConversationKeys } from './ConversationKeys';

/**
 * Both spies return true, meaning that the key was used, so the component should then cancel its
 * normal effect.
 */
const onEditLastMessage = vi.fn(() => true);
const onMarkRead = vi.fn(() => true);

/**
 * Draws the HTML next to the component, presses one key, and returns which callback ran ('edit',
 * 'read' or '') and whether the default effect was cancelled.
 */
async function press(key: string, html: string, options: KeyboardEventInit = {}): Promise<[string, boolean]> {
  await pageForTest()(
    <>
      <ConversationKeys onEditLastMessage={onEditLastMessage} onMarkRead={onMarkRead} />
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the HTML is written in this test */}
      <main dangerouslySetInnerHTML={{ __html: html }} />
    </>,
  );
  onEditLastMessage.mockClear();
  onMarkRead.mockClear();
  // The key goes to the last element in `main`. In the scrolling test this is the composer, which
  // follows the message list.
  const target = [...document.querySelectorAll('main > *')].at(-1);
  // The component listens on `window`, so the event has to bubble. Without `cancelable`,
  // `defaultPrevented` would stay false whatever the component does.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options });
  await act(async () => target?.dispatchEvent(event));
  const done = onEditLastMessage.mock.calls.length ? 'edit' : onMarkRead.mock.calls.length ? 'read' : '';
  return [done, event.defaultPrevented];
}

// Spaces count as an empty composer, but a mention without text counts as content. The composer
// accepts Escape although it is `contenteditable`, while an input or an expanded button keeps
// Escape for itself.
it.each<[string, string, string, KeyboardEventInit?]>([
  ['ArrowUp', '<div id="editableDiv">  </div>', 'edit'],
  ['ArrowUp', '<div id="editableDiv">a</div>', ''],
  ['ArrowUp', '<div id="editableDiv"><kv-mention></kv-mention></div>', ''],
  ['ArrowUp', '<div id="editableDiv"></div>', '', { shiftKey: true }],
  ['ArrowUp', '<p></p>', ''],
  ['Escape', '<div id="editableDiv" contenteditable="true">a</div>', 'read'],
  ['Escape', '<p></p>', 'read'],
  ['Escape', '<input>', ''],
  ['Escape', '<button aria-expanded="true"></button>', ''],
  ['Escape', '<p></p>', '', { isComposing: true }],
])('pressing %s in %s calls %j', async (key, html, meaning, options) => {
  // The default effect must be cancelled exactly when a callback ran.
  expect(await press(key, html, options)).toEqual([meaning, meaning !== '']);
});

// The visible height is 400 for each row. Text of 100 pixels fits, so the key moves the messages
// by 350. Text of 500 pixels doesn't fit, so the messages stay where they are.
it.each([
  ['PageUp', 100, -350],
  ['PageDown', 100, 350],
  ['PageUp', 500, undefined],
])('%s in a composer with %i pixels of text scrolls the messages by %s pixels', async (key, height, top) => {
  // jsdom does no layout, so the heights are faked. The getters are on the prototype, so the list
  // and the composer report the same values.
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(400);
  vi.spyOn(Element.prototype, 'scrollHeight', 'get').mockReturnValue(height);
  // A new spy for each row, so that `lastCall` can't come from the row before.
  Element.prototype.scrollBy = vi.fn();
  await press(key, '<div id="scrollbarchatitem"></div><div id="editableDiv">a</div>');
  // For an undefined `top`, the expected value is undefined too, which is what `lastCall` gives
  // when nothing was scrolled.
  expect(vi.mocked(Element.prototype.scrollBy).mock.lastCall).toEqual(top && [{ top }]);
});

function PageWithDialog() {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <ConversationKeys onEditLastMessage={onEditLastMessage} onMarkRead={onMarkRead} />
      {isOpen && <Dialog opened onClose={() => flushSync(() => setOpen(false))} />}
    </>
  );
}

it('does not mark the conversation as read when Escape closes a dialog', async () => {
  onMarkRead.mockClear();
  await pageForTest()(<PageWithDialog />);
  await act(async () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  // The first value proves that Escape did close the dialog. Without it, the test would also pass
  // if the key had no effect at all.
  expect([document.querySelector('[role="dialog"]'), onMarkRead.mock.calls]).toEqual([null, []]);
});

it("opens the user's last message for editing, but only if it can still be changed", () => {
  // Stands in for the row's position, since jsdom has no layout: -500 is above the visible area,
  // and `scrollIntoView` sets it to 0.
  let top = -500;
  const free = vi.fn();
  const endList = registerList({ free, show() {}, holdStill: () => () => {} });
  const row = Object.assign(document.createElement('article'), {
    id: '2',
    getBoundingClientRect: () => ({ top }),
    scrollIntoView() {
      top = 0;
    },
  });
  document.body.append(row);
  const message = (id: string, fields: Partial<Message>) =>
    createMessageRecord({ id, serverId: Number(id), userId: 7, message: id, createdAt: Date.now(), ...fields });
  // Sets up the user, the permission to edit and a chat of three messages, then returns the ID of
  // the message opened for editing, or false. Message 3 belongs to user 8, so the search has to
  // pass over it to reach message 2.
  const edit = (last: Partial<Message>) => {
    store.dispatch({ type: 'navigation/resetStates' });
    store.dispatch({ type: 'auth/setCredentials', payload: { currentUserId: 7 } });
    store.dispatch({ type: 'auth/configSuccess', payload: { conf: { AllowEditChatMessages: true } } });
    const messages = { 1: message('1', {}), 2: message('2', last), 3: message('3', { userId: 8 }) };
    store.dispatch(addMessages(messages));
    store.dispatch(addChats({ G4: { ...createChatRecord('G4', { teamId: 4 }), messageIds: ['1', '2', '3'] } }));
    store.dispatch({ type: 'navigation/selectChat', payload: 'G4' });
    const isOpen = store.dispatch(editLastMessage());
    return isOpen && store.getState().modals.editMessageModal.editMessageData?.id;
  };
  expect(edit({})).toBe('2');
  // The row was brought into view, and the list was told once to let go of its scroll position.
  expect([top, free.mock.calls.length]).toEqual([0, 1]);
  endList();
  // A deleted message is passed over and message 1 is opened. An unsent message, or one that is
  // 1,000 seconds old, ends the search instead: the result is false although message 1 could be
  // edited.
  expect(edit({ isDeleted: true })).toBe('1');
  expect(edit({ serverId: null })).toBe(false);
  expect(edit({ createdAt: Date.now() - 1_000_000 })).toBe(false);
});
