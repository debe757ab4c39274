// @vitest-environment jsdom
import { act, useState } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { Conf } from '../../foundation/config/Conf';
import { fieldRestorers } from '../../foundation/inputGuard/intendedTextField';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { openEditMessageModal } from '../../modals/editMessageModal';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { peopleActionTypes } from '../../people/peopleDataSlice';
import type { Message } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import * as body from '../body/MessageBody';
import { addMessages, updateMessage } from '../store/messageUpdates';
import { ConnectedMessageRow } from './ConnectedMessageRow';

// The real emoji picker needs a browser. It loads so late that its error would fail the whole run instead of a test.
vi.mock('emoji-mart', () => ({ Picker: class {} }));

const { dispatch } = store;
const requestDelete = () => {};
/**
 * Awaiting an async `act` lets React finish rendering the effects of the action, so an expectation
 * on the next line sees the new page.
 */
const change = (action: unknown) => act(async () => void dispatch(action as never));
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const text = () => document.body.textContent ?? '';

/**
 * Supplies each row with its message from the store. A row whose message object is unchanged gets
 * the same `msg` again, so what it renders anew depends on the row itself and not on this wrapper.
 */
function Rows({ keys }: { keys: readonly string[] }) {
  const [byId, setById] = useState(store.getState().messages.byId);
  // A state initializer runs during the first render, so the subscription exists before `change`
  // dispatches anything, and later renders don't add another one.
  useState(() => store.subscribe(() => setById(store.getState().messages.byId)));
  return keys.map((key) => (
    <ConnectedMessageRow
      key={key}
      msg={byId.get(key) as Message}
      startsRun
      endsRun
      showsTime
      tabIndex={0}
      onRequestDelete={requestDelete}
    />
  ));
}

/**
 * Gives the messages the IDs m0, m1 and so on, with server IDs starting at 1. The given fields are
 * spread last and therefore win over these defaults. The store must be filled before rendering,
 * because `Rows` reads its first map from there.
 */
async function show(...fields: Partial<Message>[]): Promise<void> {
  const messages = fields.map((each, place) => aMessage({ id: `m${place}`, serverId: place + 1, ...each }));
  dispatch(addMessages(Object.fromEntries(messages.map((message) => [message.id, message]))));
  await pageForTest()(<Rows keys={messages.map(({ id }) => id)} />);
}

beforeEach(() => {
  // jsdom has neither this class nor `scrollIntoView`, so both need a substitute before a row or
  // its editor is rendered.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  Element.prototype.scrollIntoView = vi.fn();
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  const conf = new Conf();
  // User 7 is the reader in these tests. Messages with `userId: 7` count as the reader's own,
  // which decides about masking, the author's name and editing.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, conf: { ...conf } }));
  dispatch(addChats({ G5: aChat() }));
  // The rows find their chat through the selected ID, so G5 must be both in the store and
  // selected.
  dispatch(navigationSliceActions.selectChat('G5'));
});

it('renders the text of a message again only when this message changes', async () => {
  // React keeps the function wrapped by `memo` in the `type` property, so the spy counts only
  // renderings that weren't skipped. It must be in place before `show`, because React reads the
  // function when it first renders the row.
  const drawn = vi.spyOn(body.MessageBody as never as { type: (props: { message: Message }) => unknown }, 'type');
  await show({ message: 'One' }, { message: 'Two' });
  // `splice(0)` empties the list of calls while reading it, so each expectation covers only what
  // was rendered since the previous one.
  const drawnTexts = () => drawn.mock.calls.splice(0).map(([{ message }]) => message.message);
  expect(drawnTexts()).toEqual(['One', 'Two']);
  await change(updateMessage({ id: 'm1', message: 'Three' }));
  expect(drawnTexts()).toEqual(['Three']);
  const person = { id: 8, name: 'Ana Lima', onlineState: '1_IDLE' };
  await change({ type: peopleActionTypes.PEOPLE_UPDATE_PEOPLE, data: person });
  await change(updateChat({ id: 'G5', lastTypingEventTime: 5 }));
  await act(async () => find('#m0')?.dispatchEvent(new MouseEvent('pointerover', { bubbles: true })));
  // Shows that the row did react to the pointer. Otherwise the empty list below could simply mean
  // that nothing had happened.
  expect(find('#m0 [data-row-menu-toggle]')).not.toBeNull();
  expect(drawnTexts()).toEqual([]);
});

it('hides the text of a message with a read receipt until the user has confirmed the message', async () => {
  const preview = { url: 'https://a.example/', title: 'Secret page', description: null, imageUrl: null, site: 'a' };
  await show({ message: 'Secret', isReadReceipt: true, linkPreview: preview });
  expect(text()).toContain('Sender of the message will be notified when you read it');
  // The pattern also matches the title "Secret page", so this covers the link preview as well as
  // the text.
  expect(text()).not.toMatch(/Secret/);
  await change(updateMessage({ id: 'm0', markAsAcked: true }));
  expect(text()).toMatch(/Secret.*Secret page/);
});

it('shows only one toolbar if the messages move under the pointer, for example because a thread opens', async () => {
  await show({}, {});
  const point = (type: string, row: string, relatedTarget = find('#m1')) =>
    find(row)?.dispatchEvent(new MouseEvent(type, { bubbles: true, relatedTarget }));
  // The pointer enters m0, leaves it towards m1 and enters m1 without a pause, so m0 must give up
  // its toolbar although it was entered first.
  await act(async () => {
    point('pointerover', '#m0');
    point('pointerout', '#m0');
    point('pointerover', '#m1', find('#m0'));
  });
  expect(['#m0', '#m1'].map((row) => find(`${row} [data-row-menu-toggle]`) !== null)).toEqual([false, true]);
});

it('on a touch screen, shows the toolbar of a message only after the tap, which would otherwise hit a button', async () => {
  await show({});
  // `MouseEvent` doesn't accept a `pointerType`, so it is added afterwards. Without it, the rows
  // couldn't tell a finger from a mouse.
  const touch = (type: string, element = find('#m0')) =>
    element?.dispatchEvent(
      Object.assign(new MouseEvent(type, { bubbles: true, relatedTarget: document.body }), { pointerType: 'touch' }),
    );
  const hasToolbar = () => find('#m0 [data-row-menu-toggle]') !== null;
  // When a finger is lifted, browsers report that the pointer has left, although the user is still
  // interested in the row. This happens before the click, and it is repeated after it to check
  // that the toolbar stays.
  const liftFinger = async () => {
    touch('pointerout');
    touch('pointerleave', document.documentElement);
  };
  await act(async () => void touch('pointerover'));
  await act(liftFinger);
  expect(hasToolbar()).toBe(false);
  await act(async () => void touch('click'));
  await act(liftFinger);
  expect(hasToolbar()).toBe(true);
});

it('names Ask AI as the author of its answer in a direct chat', async () => {
  const direct = { isGroupChat: false, userId: 8 };
  await show({ ...direct, userName: 'Ana' }, { ...direct, userId: 9, userName: 'Ask AI', isAiAuthor: true });
  // `undefined` means that the row has no `b` element, so Ana isn't named in her own direct chat.
  expect(['#m0', '#m1'].map((row) => find(`${row} b`)?.textContent)).toEqual([undefined, 'Ask AI']);
});

it("says that a message can't be shown if this version of the app doesn't know its content", async () => {
  // All three texts are empty, but only m0 is of an unknown kind. `isBodyOmitted` and `bodyMasked`
  // each explain the missing text, so `isUnknownKind` is false for m1 and m2.
  await show({ message: '' }, { message: '', isBodyOmitted: true }, { message: '', bodyMasked: true });
  expect(text().match(/can't be shown here/g)).toHaveLength(1);
  expect(find('#m0')?.textContent).toContain("can't be shown here");
});

it('shows the actual domain of a linked page in its preview, not the name that the page gives itself', async () => {
  const preview = {
    url: 'https://evil.example/a',
    title: 'Sign in',
    description: null,
    imageUrl: null,
    site: 'acme.example',
  };
  await show({ message: 'Look', linkPreview: preview });
  // There is no space between the domain and the title because `textContent` joins neighbouring
  // elements directly.
  expect(text()).toContain('evil.exampleSign in');
  expect(text()).not.toContain('acme.example');
});

it('lets the user switch between the translation of a message and its original text', async () => {
  const forwardedFrom = { author: { name: 'Wei' }, note: 'Schau', quotedText: 'Zitat', attachmentCount: 0 } as never;
  await show({
    message: 'Guten Tag',
    translatedText: '**Good day** @[Ben](mention:9) https://b.example',
    forwardedFrom,
  });
  expect(text()).toMatch(/Good day @Ben https:\/\/b.exampleShow original/);
  expect(document.querySelector('strong + .mention-label + a, a[href="https://b.example"]')).not.toBeNull();
  // The quoted text has no translation here, so it appears only together with the original.
  expect(text()).not.toMatch(/Zitat/);
  await act(async () =>
    [...document.querySelectorAll('button')].find((each) => /original/.test(each.textContent ?? ''))?.click(),
  );
  expect(text()).toMatch(/Schau.*Forwarded from Wei.*Zitat.*Show translation/);
});

it('hides the reactions to a message if the company has turned off reactions', async () => {
  await show({ reactions: [{ key: '🎉', user_ids: [8] }] });
  // The number is the count of users in `user_ids`, here one.
  expect(text()).toContain('🎉1');
  await change(authSliceActions.setCredentials({ conf: { ...new Conf(), EnableReaction: false } }));
  expect(text()).not.toContain('🎉');
});

it('shows a forwarded file with the original text and the comment of the user who has forwarded it', async () => {
  const attachment = { id: 3, name: 'plan.pdf', contentType: 'application/pdf' };
  const quotedText = 'The plan of @[Ben](mention:9)';
  const forwardedFrom = { author: { name: 'Wei' }, note: 'Look', quotedText, attachmentCount: 1 } as never;
  await show({ message: 'Look', attachment, forwardedFrom });
  expect(text()).toMatch(/Look.*Forwarded from Wei.*The plan of @Ben.*plan\.pdf/);
  // The comment is in both `message` and `note`, but must appear once. With one file name, that
  // makes two matches; a repeated comment or a label with the word "attachment" would add a third.
  expect(text().match(/Look|plan\.pdf|attachment/g)).toHaveLength(2);
});

it('keeps showing the files of a message while its text is edited', async () => {
  const attachment = { id: 3, name: 'plan.pdf', contentType: 'application/pdf' };
  await show({ userId: 7, message: 'Old' }, { userId: 7, message: 'Caption', attachment });
  const edit = (id: string) =>
    change(openEditMessageModal({ ...(store.getState().messages.byId.get(id) as Message), inline: true }));
  await edit('m0');
  expect([find('#m0 #inlineEditMessageDiv'), find('#m0 [data-row-context-target]')]).toEqual([expect.anything(), null]);
  await edit('m1');
  // Opening m1 removes the editor of m0, which has no unsaved changes and therefore deletes its
  // entry "edit m0". The store already names m1 at that moment, so the cleanup of m0 doesn't close
  // the new editor.
  expect([find('#m0 #inlineEditMessageDiv'), [...fieldRestorers.keys()]]).toEqual([null, ['edit m1']]);
  expect(find('#m1 [data-row-context-target]')?.textContent).toContain('plan.pdf');
});

it('lets the host open the context menu of a message, and runs the chosen action', async () => {
  const send = vi.spyOn(platform.ipc, 'send').mockImplementation(() => {});
  let choose = (_choice: object) => {};
  // Keeps the handler that the page registers, so the test can answer in place of the host by
  // calling `choose`.
  vi.spyOn(platform.ipc, 'on').mockImplementation((_channel, handler) => {
    choose = handler;
    return () => {};
  });
  await show({ message: 'See https://acme.example/plan' });
  await act(async () =>
    find('#m0 [data-row-context-target] a')?.dispatchEvent(
      new MouseEvent('contextmenu', { bubbles: true, cancelable: true }),
    ),
  );
  // A menu event from the keyboard has no position, so the host must be told where to open the menu.
  const at = { x: 0, y: 0 };
  const request = { messageId: 'm0', hasTextSelected: false, clickedLinkUrl: 'https://acme.example/plan', at };
  expect(send).toHaveBeenCalledWith('show-message-context-menu', expect.objectContaining(request));
  // A choice for another message must have no effect on this row. The same action with the ID m0
  // shows the toolbar at the end of the test.
  await act(async () => choose({ messageId: 'other', action: 'add_reaction' }));
  expect(find('[data-row-menu-toggle]')).toBeNull();
  await act(async () => choose({ messageId: 'm0', action: 'forward' }));
  // When the forwarding dialog closes, it returns the focus to the element that has it now. This must be the row.
  expect(document.activeElement).toBe(find('#m0'));
  await act(async () => {
    choose({ messageId: 'm0', action: 'add_reaction' });
    // Waits inside `act`, so that updates from short timers are also rendered before the check.
    await new Promise((resolve) => setTimeout(resolve, 5));
  });
  expect(find('[data-row-menu-toggle]')).not.toBeNull();
});
