// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { lateBound } from '../../foundation/lateBound';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { tarnisRealtimeSliceActions } from '../../realtime/state/tarnisRealtimeSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import {
  clearMentionCache,
  getMentionsSuggestionsListAsync,
  showMentionsSuggestions,
} from './mentionsSuggestionsActions';
import type { MentionTrigger } from './toMentionSuggestions';

/**
 * Covers each kind of row in a response: the whole channel, users, a group, and a row with neither
 * `id` nor `kind`, which must never be suggested.
 */
const people = [
  { kind: 'broadcast', token: 'channel', hint: 'Everybody' },
  { id: 9, name: 'Ana Bell' },
  { id: 10, name: 'Ben Ode' },
  { kind: 'group', id: 4, name: 'Operations' },
  { name: 'Nobody' },
];

const askPeople = vi.fn<typeof chatService.mentionableUsers>();
const askChannels = vi.fn<typeof chatService.mentionableChannels>();

const shown = () => store.getState().mentionsSuggestions;
const names = () => shown().suggestions.map((row) => (row as { human_mention: string }).human_mention);
/**
 * The promise resolves after the rows are dispatched, so a test can read the store right after
 * awaiting it.
 */
const ask = (query: string, trigger: MentionTrigger = '@') =>
  store.dispatch(getMentionsSuggestionsListAsync(query, 5, trigger));

/**
 * The chat must be selected, because `readPeople` finds `canBroadcastMentions` through the
 * selected chat and not through the room id 5.
 */
function open(canBroadcastMentions: boolean): void {
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 'token', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, canBroadcastMentions }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
}

// The list of each room is kept at module level and would otherwise carry over to the next test.
// `askChannels` gets no default response, so a test that needs channels must set one.
beforeEach(() => {
  clearMentionCache();
  open(true);
  vi.spyOn(chatService, 'mentionableUsers').mockImplementation(askPeople);
  vi.spyOn(chatService, 'mentionableChannels').mockImplementation(askChannels);
  askPeople.mockReset().mockResolvedValue(people as never);
  askChannels.mockReset();
});

test('for a mention with one letter, such as "@b", filters the loaded names, and for a longer one asks the server', async () => {
  await ask('');
  expect(names()).toEqual(['channel', 'Ana Bell', 'Ben Ode', 'Operations']);
  // One letter is below `SEARCHED_LENGTH`, so this filters the list that the empty query has
  // stored. The two recorded requests below prove that "b" sent none.
  await ask('b');
  expect(names()).toEqual(['Ben Ode', 'Ana Bell']);
  await ask('an ab');
  expect(names()).toEqual(['Ana Bell']);
  expect(askPeople.mock.calls.map(([, , query]) => query)).toEqual(['', 'an ab']);
  expect(store.getState().peopleData.peopleById.get(10)?.name).toBe('Ben Ode');
});

// The mock returns Chloé for any query, so this tests the filter in `findPeople`, which would drop
// her if accents counted.
test('suggests Chloé for "@chloe"', async () => {
  askPeople.mockResolvedValue([{ id: 11, name: 'Chloé Dubois' }] as never);
  await ask('chloe');
  expect(names()).toEqual(['Chloé Dubois']);
});

// A name with a word that begins with the letter gets place 0, others 2, and groups and the whole
// channel add 1. For "o", Ben Ode gets 0 and Operations 1. For "n", no word begins with it, so
// users get 2 and the rest 3.
test.each([
  ['o', ['Ben Ode', 'Operations']],
  ['n', ['Ana Bell', 'Ben Ode', 'channel', 'Operations']],
  ['c', ['channel']],
])('for "@%s", suggests users before groups and the whole channel', async (letter, offered) => {
  await ask(letter);
  expect(names()).toEqual(offered);
});

test('suggests groups and the whole channel only if the user may mention them', async () => {
  // Must come before the first search, because the list is stored after the groups and the whole
  // channel have been filtered out.
  open(false);
  await ask('');
  expect(names()).toEqual(['Ana Bell', 'Ben Ode']);
});

test('waits until the room of a new chat exists before it loads the suggestions for a mention', async () => {
  store.dispatch(addChats({ P9: aChat({ id: 'P9', teamId: null }) }));
  store.dispatch(navigationSliceActions.selectChat('P9'));
  const roomOfChat = vi.fn((_chatId: string) => async () => 40);
  vi.spyOn(lateBound, 'getChatsActions').mockReturnValue({ roomOfChat } as never);
  // With null as the room id, `readPeople` asks `roomOfChat` for the selected chat and sends the
  // resulting 40 as a string.
  await store.dispatch(getMentionsSuggestionsListAsync('ana', null, '@'));
  expect([names(), roomOfChat.mock.calls]).toEqual([['Ana Bell'], [['P9']]]);
  expect(askPeople).toHaveBeenCalledWith('token', '40', 'ana');
});

test('suggests Ask AI even if it is not a member of the room', async () => {
  const account = { id: 10, name: 'Ben Ode', description: 'Answers' };
  store.dispatch(authSliceActions.configSuccess({ conf: { AskAiChatAccount: account } }));
  await ask('');
  // Ben Ode is already in the list, so he keeps his index 2, after channel and Ana Bell, and only
  // gains the description.
  expect(shown().suggestions[2]).toMatchObject({ id: 10, additional_info: 'Answers' });
  store.dispatch(
    authSliceActions.configSuccess({ conf: { AskAiChatAccount: { ...account, id: 99, name: 'Ask AI' } } }),
  );
  await ask('');
  expect(names()[0]).toBe('Ask AI');
  // Ask AI is added before the names are filtered, so it disappears when the query doesn't fit it.
  await ask('ana');
  expect(names()).toEqual(['Ana Bell']);
});

test('shows the suggestions of the latest search, even if an earlier response arrives last', async () => {
  let respond: (rows: never) => void = () => {};
  askPeople.mockReturnValueOnce(
    new Promise((resolve) => {
      respond = resolve;
    }),
  );
  // Room 5 is known, so this calls the service before it first waits and takes the pending
  // response. The search for "ana" then gets the default one.
  const first = ask('ben');
  await ask('ana');
  respond(people as never);
  // Without this wait, the test would end before the late response could replace the suggestions.
  await first;
  expect(names()).toEqual(['Ana Bell']);
});

test('for "#sto", suggests #stores before a channel that the server has found by its topic', async () => {
  askChannels.mockResolvedValue({
    channels: [
      { id: 3, name: 'engineering' },
      { id: 4, name: 'denver-store' },
      { id: 5, name: 'stores' },
    ],
  } as never);
  // Channels are sorted but not filtered by name, so engineering stays, in last place.
  await ask('sto', '#');
  expect(names()).toEqual(['stores', 'denver-store', 'engineering']);
});

test('suggests channels after "#", but stops requesting them when the server responds that there are none', async () => {
  const channels = [
    { id: 3, name: ' dev ', joined: true },
    { id: 4, name: 'secret', is_private: true },
    { id: 5, name: 'old', archived: true },
  ];
  askChannels.mockResolvedValueOnce({ channels } as never);
  await ask('d', '#');
  expect(shown().suggestions).toMatchObject([
    { user_mention: 'channel:3', human_mention: 'dev', additional_info: null },
    { user_mention: 'channel:4', icon: 'lock', additional_info: 'Not joined' },
  ]);
  askChannels.mockRejectedValueOnce({ status: 500 }).mockRejectedValueOnce({ status: 404 });
  // The 500 closes the popup but lets the next search try again. The 404 sets `hasChannels` to
  // false, so the last two searches send nothing: one request before the loop and two in it make
  // three. The flag is not reset between tests, so tests that request channels must run before
  // this one.
  for (let times = 0; times < 4; times += 1) await ask('d', '#');
  expect(shown()).toMatchObject({ isShowSuggestions: false, suggestions: [] });
  expect(askChannels).toHaveBeenCalledTimes(3);
});

test('closes the mention popup when the users cannot be loaded', async () => {
  // Opened first, so that the final check proves that the failure closed it. That happens only
  // while no earlier suggestions are in the store.
  store.dispatch(showMentionsSuggestions(true));
  askPeople.mockRejectedValue(new Error('down'));
  await ask('an');
  expect(shown().isShowSuggestions).toBe(false);
});

test('during an outage, suggests the other members of a room that was opened before, but not Callum for "@all"', async () => {
  askPeople.mockResolvedValueOnce([...people, { id: 7, name: 'Ben User' }, { id: 11, name: 'Callum Reid' }] as never);
  // Stores the names of the users, which the search during the outage needs because the room's
  // member list has only ids.
  await ask('');
  store.dispatch(tarnisRealtimeSliceActions.roomMembersReceived({ roomId: 5, userIds: [7, 9, 10, 11] }));
  askPeople.mockRejectedValue(new TypeError('Failed to fetch'));
  await ask('ben');
  // Ben User also fits "ben" but is left out, because 7 is the current user.
  expect([names(), shown().suggestedFor]).toEqual([['Ben Ode'], '@ben']);
  // Removes the row of Ben Ode. With earlier suggestions still in the store, a failed search would
  // leave the popup open.
  store.dispatch(showMentionsSuggestions(false));
  await ask('all');
  expect(shown().isShowSuggestions).toBe(false);
});
