// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import '../../app/lateBoundBundles';
import { authSliceActions } from '../../auth/authSlice';
import { AddMembersModal } from '../../channels/addMembers/AddMembersModal';
import { initAddMembersModal } from '../../channels/addMembers/addMembers';
import { channelsActions } from '../../channels/channelsSlice';
import type { ImportResult } from '../../channels/memberImport/importOutcome';
import { setTeamInfoTeamId, teamInfoActions } from '../../channels/teamInfo/teamInfoSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { addSelectedUser } from '../../modals/addMembersModal';
import { removeSelectedConversation, setSelectedConversation } from '../../modals/startChatModal';
import { transactions } from '../../server/transactions';
import { searchUsersAsync } from './recentConversations';
import { StartChatModal } from './StartChatModal';

/** The result of the mocked import of a member list. */
let imported: Partial<ImportResult>;
// Replaces the import view with two buttons: one delivers the prepared result at once, the other
// reports that a list was entered. Vitest moves this call above the imports, which is fine because
// `imported` is read only on a click.
vi.mock('../../channels/memberImport/MemberImport', () => ({
  MemberImport: ({
    onUse,
    onFilled,
  }: {
    onUse: (result: ImportResult) => void;
    onFilled: (hasList: boolean) => void;
  }) => (
    <>
      <button type="button" id="use" onClick={() => onUse({ settings: {}, photoSignedId: '', ...imported } as never)} />
      <button type="button" id="fill" onClick={() => onFilled(true)} />
    </>
  ),
}));

const { dispatch } = store;
const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector);
const go = () => find<HTMLButtonElement>('[data-testid=start-chat-go]');
const nameField = () => find<HTMLInputElement>('[data-testid=start-chat-name]');
const pick = (id: number, isGroup = false) => act(async () => dispatch(setSelectedConversation({ id, isGroup })));
const drop = (id: number) => act(async () => dispatch(removeSelectedConversation(id)));

const openImport = () =>
  act(async () =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Import a list…')?.click(),
  );

/**
 * Imports people with ids from 20 upwards, so a count of 3 gives 20, 21 and 22. A second call with
 * the same count brings the same ids again. The search view must be showing, because the import
 * button is looked up there.
 */
async function importPeople(count: number, channelName = ''): Promise<void> {
  const people = Array.from({ length: count }, (_, at) => ({ id: at + 20, name: `Person ${at}` }));
  imported = { people: people as never, channelName };
  await openImport();
  await act(async () => {
    find('#use')?.click();
    // `takeImport` sets the focus in a timeout of 0 ms, so this waits long enough for that to
    // happen inside `act`.
    await new Promise((resolve) => setTimeout(resolve, 10));
  });
}

// The tests share one store. The reset comes first, so that it can't wipe the user and the channel
// configuration that are set after it.
beforeEach(async () => {
  // A default answer for requests. Tests that search for people replace it with their own.
  vi.spyOn(transactions, 'getRequest').mockResolvedValue({ rooms: [] });
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  dispatch(
    channelsActions.channelsConfigLoaded({ canCreateChannels: true, groupMemberLimit: 3, memberImportAvailable: true }),
  );
  await pageForTest()(<StartChatModal />);
});

it('can’t start a chat with one person when direct chats are disabled', async () => {
  await act(async () => dispatch(authSliceActions.configSuccess({ conf: { AllowPrivateChats: false } })));
  expect(go()?.disabled).toBe(true);
  await pick(2);
  expect([go()?.disabled, document.body.textContent?.includes('1-on-1 chat is disabled')]).toEqual([true, true]);
  // Only chats with one person are blocked: once person 2 is replaced by group 40, the button
  // works.
  await drop(2);
  await pick(40, true);
  expect(go()?.disabled).toBe(false);
});

it('when an import adds too many people for a group, asks for a name for the new channel', async () => {
  // Three people and the user make 4, which is above the limit of 3, and this import brings no
  // name. So `takeImport` shows the hint and focuses the name field.
  await importPeople(3);
  expect(document.activeElement).toBe(nameField());
  expect(document.body.textContent).toContain('More than 3 people make a private channel');
  // The same three people, now with a name of 90 characters that is cut to 80. With a name,
  // `takeImport` clears the hint and returns before it counts the people.
  await importPeople(3, 'x'.repeat(90));
  expect(nameField()?.value).toBe('x'.repeat(80));
  expect(document.body.textContent).not.toContain('More than 3 people');
  // The field for the channel name stays visible when people are removed, because the name would still be sent.
  for (const id of [20, 21, 22]) await drop(id);
  expect(nameField()?.value).toHaveLength(80);
});

it('adds the first search result on Enter, even if the user presses it before the results arrive', async () => {
  vi.mocked(transactions.getRequest).mockResolvedValue({ results: [5, 6].map((id) => ({ id, name: `Ann ${id}` })) });
  const input = find<HTMLInputElement>('input');
  await act(async () => {
    // React puts its own `value` setter on the input element to track changes. Calling the
    // prototype's setter goes round it, so that React sees a new value and handles the event.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, 'ann');
    input?.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await act(async () => input?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  await vi.waitFor(async () => {
    // An empty `act` lets pending updates finish before each look at the store.
    await act(async () => {});
    expect([...store.getState().modals.startChatModal.selectedConversations.keys()]).toEqual([5]);
  });
  expect(input?.value).toBe('');
  const post = vi.spyOn(transactions, 'postRequest');
  // Person 5 is chosen and the field is empty now. Another Enter must not start the chat.
  await act(async () => input?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  expect(post).not.toHaveBeenCalled();
});

it('shows additional details only for people who have the same name', async () => {
  // Two people are called exactly "Ann", while "Anna" only begins with the same letters, so she is
  // listed without her detail.
  const results = [
    { id: 51, name: 'Ann', detail: 'Sales' },
    { id: 52, name: 'Ann', detail: 'Design' },
    { id: 53, name: 'Anna', detail: 'Store' },
  ];
  vi.mocked(transactions.getRequest).mockResolvedValue({ results });
  await act(async () => dispatch(searchUsersAsync('ann')));
  const names = [...document.querySelectorAll<HTMLElement>('[data-testid=people-picker-row] [title]')];
  expect(names.map(({ title }) => title)).toEqual(['Ann - Sales', 'Ann - Design', 'Anna']);
});

it('waits until a typed email address has been looked up, and starts the chat with the colleague who has it', async () => {
  let respond = (_response: unknown) => {};
  // The test settles this promise itself, which keeps the lookup open for as long as it needs.
  const slow = new Promise((resolve) => {
    respond = resolve;
  });
  // Only search requests wait for the slow answer. Others get an empty one at once.
  vi.mocked(transactions.getRequest).mockImplementation(async (path) => (path.includes('search=') ? slow : {}));
  const post = vi.spyOn(transactions, 'postRequest').mockResolvedValue({});
  const input = find<HTMLInputElement>('input');
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, 'ann@a.example');
    input?.dispatchEvent(new Event('input', { bubbles: true }));
  });
  const enter = () =>
    act(async () => void input?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  await enter();
  // The lookup is still open, so `start` is held up at `addressesLookedUp` and nothing may be
  // posted yet.
  await act(async () => [...document.querySelectorAll('button')].find((each) => each.textContent === 'Go')?.click());
  expect(post).not.toHaveBeenCalled();
  await act(async () => respond({ users: [{ id: 5, full_name: 'Ann', email: 'Ann@a.example' }] }));
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce());
  expect(post.mock.calls[0]?.[1]).toMatchObject({ selected_user_ids: [5] });
});

it('when the dialog for starting a chat is closed, asks before it discards chosen people or an unfinished import', async () => {
  const close = () => act(async () => find('[aria-label="Close"]')?.click());
  const asks = () => document.body.textContent?.includes('Discard changes?');
  await pick(2);
  await openImport();
  await close();
  // No list has been entered, so closing leaves the import view without a question, although
  // person 2 is chosen. The choice isn't at risk, because the dialog itself stays open.
  expect([asks(), find('#use')]).toEqual([false, null]);
  await openImport();
  await act(async () => find('#fill')?.click());
  await close();
  // Now there is a list to lose, so the question appears and the import view stays behind it.
  expect([asks(), find('#use')]).toEqual([true, expect.anything()]);
  const discardButton = () =>
    [...document.querySelectorAll('button')].find((each) => each.textContent === 'Discard changes');
  // Discarding the import only leads back to the search. Person 2 is still chosen, which is why
  // the next close asks again and the store still holds one conversation.
  await act(async () => discardButton()?.click());
  expect([asks(), find('#use')]).toEqual([false, null]);
  await close();
  expect([asks(), store.getState().modals.startChatModal.selectedConversations.size]).toEqual([true, 1]);
});

it('when the dialog for adding members is closed, asks before it discards the chosen people', async () => {
  dispatch(initAddMembersModal(5));
  dispatch(addSelectedUser({ id: 2, isGroup: false }));
  await pageForTest()(<AddMembersModal />);
  // The selector is limited to this dialog, because `beforeEach` has rendered the start chat
  // dialog too.
  await act(async () => find('[data-testid=add-members-dialog] [aria-label="Close"]')?.click());
  expect(document.body.textContent).toContain('Discard changes?');
});

it('does not add another person when the user types the name of a member and presses Enter', async () => {
  const users = [5, 6, 8].map((id, at) => ({ id, full_name: ['Ann', 'Joanne', 'Bob'][at] }));
  // A path with "bob" gets only Bob. Others get Ann and Joanne, whose names both contain "ann".
  vi.mocked(transactions.getRequest).mockImplementation(async (path) => ({
    users: users.filter(({ full_name: name }) => path.includes('bob') === (name === 'Bob')),
  }));
  dispatch(setTeamInfoTeamId(5, true, null));
  // Ann, with id 5, is already a member. Enter after "ann" must not pick Joanne, the other result,
  // in her place.
  dispatch(teamInfoActions.membersLoaded([{ id: 5, memberId: 1, userRole: 'B', email: null }]));
  dispatch(initAddMembersModal(5));
  await pageForTest()(<AddMembersModal />);
  const input = find<HTMLInputElement>('[data-testid=add-members-dialog] input');
  for (const name of ['ann', 'bob']) {
    await act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, name);
      input?.dispatchEvent(new Event('input', { bubbles: true }));
    });
    await act(async () => input?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  }
  await vi.waitFor(async () => {
    await act(async () => {});
    // Only Bob, with id 8, is added. This also shows that Enter still works for someone who isn't
    // a member, after it did nothing for "ann".
    expect([...store.getState().modals.addMembersModal.selectedUsers.keys()]).toEqual([8]);
  });
});
