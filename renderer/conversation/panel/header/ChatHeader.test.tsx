// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { selectAskAiDockShown } from '../../../askAi/dock/dockSelectors';
import { askAiActions } from '../../../askAi/state/askAiSlice';
import { authSliceActions } from '../../../auth/authSlice';
import '../../../chats/lifecycle/ChatsActions';
import { addChats, updateChat } from '../../../chats/lifecycle/chatUpdates';
import { platform } from '../../../foundation/platform/platform';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { addTeams, type Team } from '../../../people/teams/teamDataSlice';
import type { Chat } from '../../../server/chatAdapters/records';
import { aChat } from '../../../server/chatAdapters/testRecords';
import { threadsActions } from '../../../threads/threadsSlice';
import { ChatHeaderContainer } from './ChatHeaderContainer';

const { dispatch } = store;
/**
 * Matches the title or the exact text, so a button can be found by either. The first match in the
 * page wins.
 */
const named = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button')].find(
    ({ title, textContent }) => title === name || textContent === name,
  );
/**
 * A button that isn't there is skipped without an error, so a test notices it only through what it
 * expects afterwards. `act` lets React finish its updates before the test goes on.
 */
const click = (name: string) => act(async () => named(name)?.click());
const entries = () => [...document.querySelectorAll('[role="menu"] [data-menu-item]')].map((item) => item.textContent);

/**
 * The chat must be in the store and selected before the header is drawn, because the header shows
 * nothing without a chat. Each test changes only the fields it needs.
 */
async function openChat(chat: Partial<Chat>) {
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, ...chat }) }));
  dispatch({ type: 'navigation/selectChat', payload: 'G5' });
  await pageForTest()(<ChatHeaderContainer />);
}

// The tests share one store and one page, so each starts with an empty body, fresh navigation
// state and user 7 logged in. Chats and teams aren't reset here; `openChat` adds `G5` again.
beforeEach(() => {
  document.body.replaceChildren();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', domain: 'a.test', currentUserId: 7, isLoggedIn: true }));
});

it('shows since when an archived channel is read-only, and doesn’t offer to mute or move it', async () => {
  // Noon in UTC is still 2 March in time zones from UTC-12 to UTC+11, so the expected date hardly
  // depends on the computer's zone.
  const archivedAt = Date.parse('2026-03-02T12:00:00Z');
  await openChat({ name: 'old', topic: 'All of it', archived: true, archivedAt, memberCount: 3, canSeeMembers: true });
  // The dot before the topic has spaces because it is part of the joined text. The dot before the
  // members is an element of its own, and its gaps aren't text.
  expect(document.querySelector('header')?.textContent).toBe(
    '🌱oldArchivedRead-only since 03/02/2026 · All of it·3 members',
  );
  // The button's title is "Show members", so this finds it by its text.
  await click('3 members');
  const { navigation, teamInfo } = store.getState();
  expect([navigation.showTeamInfoPanel, teamInfo.typeOfPanel, teamInfo.teamId]).toEqual([true, 'members', 5]);
  await click('More Actions');
  expect(entries()).toContain('Copy link');
  expect(entries()).not.toContain('Notifications');
  expect(entries()).not.toContain('Move to group');
});

it.each([
  ['channel', { isChannel: true }],
  ['group', { isChannel: false, convSubType: null }],
] as const)('opens the members of a %s on a double click, instead of closing them again', async (_kind, kind) => {
  // The group takes its name and member count from the team data, so the team must be in the store
  // before the chat opens.
  dispatch(addTeams({ teams: { 5: { id: 5, name: 'Lunch', memberCount: 3 } as Team } }));
  await openChat({ ...kind, canSeeMembers: true });
  // A browser sends two `click` events for a double click, with `detail` 1 and then 2. If the
  // second one counted too, it would close the panel that the first one opened.
  for (const detail of [1, 2])
    await act(async () => named('Show members')?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail })));
  expect(store.getState().navigation.showTeamInfoPanel).toBe(true);
});

it('offers shared files and the conversation menu only when the chat has a room on the server', async () => {
  const offered = () => ['Shared files', 'More Actions'].filter((name) => named(name));
  await openChat({ teamId: null });
  expect(offered()).toEqual([]);
  // The chat gets its room while it is open, so this also checks that the header reacts without
  // the chat being selected again.
  await act(async () => dispatch(updateChat({ id: 'G5', teamId: 5 })));
  expect(offered()).toHaveLength(2);
});

it('explains that a legal hold prevents the deletion of a chat, and links to the legal holds', async () => {
  // The spy keeps the link from opening a browser and records the address for the last check.
  const open = vi.spyOn(platform.shell, 'openExternal').mockResolvedValue(undefined);
  const deleteRestriction = { code: 'legal_hold', message: 'Ask the legal team.' };
  await openChat({ onLegalHold: true, heldByOther: true, canDeleteForEveryone: false, deleteRestriction });
  expect(document.querySelector<HTMLElement>('[data-testid="legal-hold-badge"]')?.title).toContain('someone here');
  await click('More Actions');
  // The entry stays visible but disabled, so the menu can show the server's reason with it.
  expect(named('Delete for everyone')?.hasAttribute('data-disabled')).toBe(true);
  expect(document.querySelector('[role="menu"]')?.textContent).toContain('Ask the legal team.');
  await click('Open Retention & Legal Holds');
  expect(open.mock.calls[0]?.[0]).toContain('/admin/legal_holds');
});

it('shows Ask AI when the user clicks its button while a thread covers it', async () => {
  const settings = { available: true, retrievalEnabled: true, chatAgentEnabled: true, composerAssistEnabled: false };
  const others = { summariesEnabled: false, unreadDigestEnabled: false, smartRepliesEnabled: false };
  dispatch(askAiActions.askAiSettingsLoaded({ ...settings, ...others }));
  await openChat({});
  // Clicks the button and returns whether the Ask AI dock is then shown, as the selector sees it.
  const clickAskAi = async () => {
    await click('Ask AI about this conversation');
    return selectAskAiDockShown(store.getState());
  };
  expect(await clickAskAi()).toBe(true);
  const thread = { chatId: 'G5', roomId: 5, rootServerId: 70, highlightServerId: null };
  // An open thread covers the dock, so the next click has to bring the dock back instead of
  // closing it.
  await act(async () => dispatch(threadsActions.panelOpened(thread)));
  expect(await clickAskAi()).toBe(true);
  // Nothing covers the dock any more, so this third click closes it.
  expect(await clickAskAi()).toBe(false);
});
