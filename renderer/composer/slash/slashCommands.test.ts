// @vitest-environment jsdom
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { addMessages } from '../../conversation/store/messageUpdates';
import { lateBound } from '../../foundation/lateBound';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { loadEmojiData } from '../emoji/emojiData';
import { parseSlashCommand, type SlashCommand } from './parseSlashCommand';
import { runSlashCommand } from './runSlashCommand';

/**
 * Vitest moves `vi.mock` calls above the imports, so the functions that their factories use must
 * be hoisted as well.
 */
const calls = vi.hoisted(() => ({ unmute: vi.fn(), setLevel: vi.fn(), toast: vi.fn() }));
// Like the real thunk creators, the mocks return a function for the store to run. They record
// their argument and resolve to what the test has chosen.
vi.mock('../../conversation/panel/header/muteConversation', () => ({
  unmuteConversationAsync: (roomId: number) => async () => calls.unmute(roomId),
}));
vi.mock('../../people/status/setRoomNotifyLevelAsync', () => ({
  setRoomNotifyLevelAsync: (choice: object) => async () => calls.setLevel(choice),
}));
vi.mock('../../foundation/utils/showToast', () => ({ showToast: calls.toast }));

// The shortcode cases need the emoji data, because `:smile:` is looked up by name.
beforeAll(loadEmojiData);

const status = (emoji: string, text: string) => ({ name: 'status', action: 'set', emoji, text });

// An object is the expected command, a string is the key of the usage text, and undefined stands
// for an ordinary message. The statuses of 100 and 101 letters lie on both sides of the length
// limit. "in  20 m" and "next\nweek" show that repeated spaces and line breaks count as one space.
test.each([
  ['/STATUS', { name: 'status', action: 'open' }],
  [' /status CLEAR ', { name: 'status', action: 'clear' }],
  ['/status :smile: Deep  work', status('😄', 'Deep work')],
  ['/status :nothing: Deep work', status('', ':nothing: Deep work')],
  ['/status 👩‍💻 Deep work', status('👩‍💻', 'Deep work')],
  [`/status ${'x'.repeat(100)}`, status('', 'x'.repeat(100))],
  [`/status ${'x'.repeat(101)}`, 'chat_slash_status_long'],
  ['/remind in  20 m', { name: 'remind', preset: 'in_20_minutes' }],
  ['/remind an hour', { name: 'remind', preset: 'in_1_hour' }],
  ['/remind in 3hrs', { name: 'remind', preset: 'in_3_hours' }],
  ['/remind next\nweek', { name: 'remind', preset: 'next_monday_9am' }],
  ['/remind 20 minutes please', 'chat_slash_remind_usage'],
  ['/remind', 'chat_slash_remind_usage'],
  ['/mute', { name: 'mute' }],
  ['/mute now', undefined],
  ['/hello', undefined],
  ['say /mute', undefined],
])('parsing the slash command %j returns %j', (text, wanted) => {
  // Reduces the three possible results to one value, so that a single table can cover them.
  const parsed = parseSlashCommand(text);
  expect(parsed?.ok === false ? parsed.usageKey : parsed?.command).toEqual(wanted);
});

/**
 * Adds the chat to the real store and selects it, because `runSlashCommand` finds its chat through
 * the navigation state. `teamId` is needed too: without it, muting and unmuting do nothing.
 */
function openChat(fields: Partial<Chat> = {}) {
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, ...fields }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
}

const run = (command: SlashCommand) => store.dispatch(runSlashCommand(command));

beforeEach(() => {
  // The store is shared by all tests in this file, so the navigation state is reset before each
  // one.
  store.dispatch({ type: 'navigation/resetStates' });
  // Requests succeed unless a test says otherwise. This also undoes the `false` that the test of a
  // failing "/unmute" sets.
  calls.unmute.mockResolvedValue(true);
  calls.setLevel.mockResolvedValue(true);
  // Clears the recorded calls but keeps the results set above, so that each test counts only its
  // own calls.
  vi.clearAllMocks();
});

// The last column holds the expected number of calls to `unmute` and `setLevel`. A chat muted for
// a limited time needs only the first, because its level "all" already lets notifications through.
// One with the level "none" needs only the second.
test.each([
  ['not muted', { isMuted: false, notifyLevel: 'all' }, [0, 0]],
  ['muted for a limited time', { isMuted: true, notifyLevel: 'all' }, [1, 0]],
  ['muted by its notification level', { isMuted: false, notifyLevel: 'none' }, [0, 1]],
] as const)(
  'sends only the necessary requests to unmute a chat that is %s',
  async (_case, fields, [unmuted, levelSet]) => {
    openChat(fields);
    await run({ name: 'unmute' });
    expect([calls.unmute.mock.calls.length, calls.setLevel.mock.calls.length]).toEqual([unmuted, levelSet]);
    // Success is reported even when the chat was not muted and no request was sent.
    expect(calls.toast).toHaveBeenCalledWith('chat_slash_unmuted', 'success');
  },
);

test('does not report success if the command "/unmute" fails', async () => {
  openChat({ isMuted: true });
  // `isMuted` makes the command send this request first, and its failure ends the command before
  // the level is looked at.
  calls.unmute.mockResolvedValue(false);
  await run({ name: 'unmute' });
  expect(calls.toast).not.toHaveBeenCalled();
});

test('the command "/remind" sets a reminder for the latest message that is neither a thread reply nor a system message', async () => {
  const remindMessageAsync = vi.fn((_request: object) => async () => true);
  lateBound.setChatsActions({ remindMessageAsync } as never);
  // Searching from the end, "e" has no server ID, "d" is a system message and "c" is a thread
  // reply, which leaves "b" with server ID 2.
  const messages = [
    aMessage({ id: 'a', serverId: 1 }),
    aMessage({ id: 'b', serverId: 2 }),
    aMessage({ id: 'c', serverId: 3, threadOnly: true }),
    aMessage({ id: 'd', serverId: 4, isSystemMsg: true }),
    aMessage({ id: 'e', serverId: null }),
  ];
  store.dispatch(addMessages(Object.fromEntries(messages.map((message) => [message.id, message]))));
  openChat({ messageIds: messages.map(({ id }) => id) });
  await run({ name: 'remind', preset: 'in_1_hour' });
  expect(remindMessageAsync).toHaveBeenCalledWith({ roomId: 5, serverId: 2, preset: 'in_1_hour' });

  // Simulates a jump to an old message, after which the latest ones are not loaded.
  store.dispatch(updateChat({ id: 'G5', isBottomScroll: true, lastMsgId: '5_1_90' }));
  // The loaded messages are still the same, but the ID now comes from `lastMsgId`: "5_1_90" gives
  // 90.
  await run({ name: 'remind', preset: 'in_1_hour' });
  expect(remindMessageAsync).toHaveBeenLastCalledWith({ roomId: 5, serverId: 90, preset: 'in_1_hour' });

  // Switches back to the loaded messages. Neither "d" nor "e" qualifies, so there is nothing to be
  // reminded of and the warning appears.
  store.dispatch(updateChat({ id: 'G5', isBottomScroll: false }));
  openChat({ messageIds: ['d', 'e'] });
  await run({ name: 'remind', preset: 'in_1_hour' });
  expect(calls.toast).toHaveBeenCalledWith('chat_slash_remind_nothing', 'warning');
});
