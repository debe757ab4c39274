/*
 * Checks how chats are divided into sections, and when a change to the list would move rows under
 * the pointer. The first tests turn chat records into placements with `ChatPlacements` and pass
 * these to `sortChats`. The later ones write the placements by hand, so that they can compare two
 * states of the list row by row. Name search and the reordering of pinned chats are checked
 * separately with plain values.
 */
import { expect, it } from 'vitest';
import { Table } from '../../foundation/store/Table';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { ChatPlacements } from '../rows/ChatPlacements';
import { chatNameMatchesSearch } from '../rows/chatNameMatchesSearch';
import { isChatOrderUnchanged, sortChats, withRowsOf } from './chatSections';
import { pinnedPlace } from './movePinnedChat';

/**
 * Each key becomes a chat ID, and the order of the keys is the order that the tests expect within
 * a section. Group 4 exists in `sorted`, group 9 doesn't.
 */
const fields: Record<string, Partial<Chat>> = {
  pinned: {},
  channel: {},
  grouped: { roomGroupId: 4 },
  ofLostGroup: { roomGroupId: 9 },
  archived: { archived: true },
  archivedInGroup: { archived: true, roomGroupId: 4 },
  people: { isChannel: false, convSubType: 'A', archived: true },
  direct: { isGroupChat: false, isChannel: false, convSubType: null, teamId: 77 },
  muted: { isMuted: true, isFullAckReceived: false },
  mentioned: { isMuted: true, isFullAckReceived: false, hasSelfMention: true },
  read: { isShowChat: false },
};
const chats = Object.entries(fields).map(([id, members], at) => aChat({ id, teamId: at + 1, ...members }));
/**
 * Every chat gets a team, because a chat without one isn't listed.
 */
const teams = Object.fromEntries(chats.map(({ teamId }) => [teamId ?? 0, { id: teamId } as Team]));

function sorted(options: Partial<Parameters<typeof sortChats>[0]> = {}) {
  const places = new ChatPlacements();
  const byId = Table.of(Object.fromEntries(chats.map((chat) => [chat.id, chat])));
  places.update({ chats: { byId }, teamData: { teamById: Table.of(teams) } } as never);
  // The open chats leave out 'pinned', which would otherwise be added to a second section as well.
  const { pinned, groups, channels, direct } = sortChats({
    pinnedChatIds: ['pinned'],
    openChatIds: Object.keys(fields).slice(1),
    placeOf: (id) => places.get(id),
    groups: [{ id: 4, name: 'Work', collapsed: false }],
    selectedChatId: '',
    drawnChatId: '',
    hideMuted: false,
    isFound: null,
    ...options,
  });
  return { pinned: pinned.shown, groups: groups.map((group) => group.chats.shown), channels, direct: direct.shown };
}

it('puts each chat into its section, and leaves out archived channels', () => {
  const { channels, ...others } = sorted();
  // 'people' stays although it is archived, because `sortChats` puts away archived chats only in
  // groups and channels.
  expect(others).toEqual({ pinned: ['pinned'], groups: [['grouped']], direct: ['people', 'direct'] });
  // 'ofLostGroup' falls back to the channels, because its group isn't among the known ones.
  expect(channels.shown).toEqual(['channel', 'ofLostGroup', 'muted', 'mentioned']);
  expect([...channels.unread]).toEqual(['muted', 'mentioned']);
});

it('shows an archived channel while it is open', () => {
  expect(sorted({ selectedChatId: 'archived' }).channels.shown).toContain('archived');
  expect(sorted({ selectedChatId: 'archivedInGroup' }).groups).toEqual([['grouped', 'archivedInGroup']]);
});

it('hides muted chats, except for the open one and those that mention the user', () => {
  const hidden = sorted({ hideMuted: true }).channels;
  expect([hidden.shown, [...hidden.unread]]).toEqual([['channel', 'ofLostGroup', 'mentioned'], ['mentioned']]);
  // The exception follows the highlighted row, not `selectedChatId`. While another view covers the
  // conversation, no row is highlighted and the muted chat is hidden.
  expect(sorted({ hideMuted: true, drawnChatId: 'muted' }).channels.shown).toContain('muted');
});

it("a search finds muted chats and chats in the user's groups, and lists them under channels and direct messages", () => {
  // During a search the match alone decides, so 'muted' appears despite `hideMuted`. Without
  // groups, 'grouped' lands in the channels.
  const found = sorted({ hideMuted: true, isFound: (id) => ['grouped', 'muted', 'direct'].includes(id) });
  expect([found.groups, found.channels.shown, found.direct]).toEqual([[], ['grouped', 'muted'], ['direct']]);
});

// `update` returns a number that grows when a placement has changed. An equal number means that
// the existing order can be kept.
it('sorts the chats again only when a change could move one of them', () => {
  const places = new ChatPlacements();
  const state = (chat: Chat, teamById = Table.of(teams)) =>
    ({ chats: { byId: Table.of({ [chat.id]: chat }) }, teamData: { teamById } }) as never;
  const chat = aChat({ id: 'G5', teamId: 5 });
  const first = places.update(state(chat, Table.empty()));
  expect(places.get('G5')?.isListed).toBe(false);
  const withTeam = places.update(state(chat, Table.of({ 5: { id: 5 } as Team })));
  expect([withTeam > first, places.get('G5')?.isListed]).toEqual([true, true]);
  const teamById = Table.of({ 5: { id: 5 } as Team });
  // A new preview, a new unread count and a new but equal team table leave the number as it was.
  expect(places.update(state({ ...chat, lastMsgPreview: 'News', unreadCount: 4 }, teamById))).toBe(withTeam);
  expect(places.update(state({ ...chat, isFullAckReceived: false }, teamById))).toBeGreaterThan(withTeam);
});

// Each word of the search must begin a word of the name, in any order. A hyphen separates words,
// and HTML entities in the name are decoded first.
it.each([
  ['Bob Alison', 'ali bo', true],
  ['Alice Cooper', 'ali bo', false],
  ['Alice Cooper', 'coo', true],
  ['Alice Cooper', 'ooper', false],
  ['R&amp;D north', 'r&d', true],
  ['Jürgen', 'jü', true],
  ['product-launch', 'launch', true],
  ['product-launch', 'product launch', true],
])('the name "%s" matches the search %j: %s', (name, search, matches) => {
  expect(chatNameMatchesSearch(name, search)).toBe(matches);
});

// C is pinned but hidden in each case. Moving A down gives the rows B, A, D, E: A goes directly
// after B, to index 1, and so stays above C. Moving up places the chat directly before its lower
// neighbour instead: D goes before B, also index 1.
it.each([
  ['a pinned chat down past a hidden one', 'A', 'BADE', true, 1],
  ['a pinned chat up past a hidden one', 'D', 'ADBE', false, 1],
  ['a pinned chat to the end', 'A', 'BDEA', true, 4],
  ['a pinned chat to the start', 'E', 'EABD', false, 0],
  ['a chat that is not pinned', 'X', 'XA', false, null],
  ['the only visible pinned chat', 'A', 'A', true, null],
])('returns the new position when the user moves %s', (_, chatId, rows, isDown, place) => {
  expect(pinnedPlace([...'ABCDE'], { chatId, shownIds: [...rows], isDown })).toBe(place);
});

const work = { id: 4, name: 'Work', collapsed: false };
/**
 * The start of an ID decides the section: 'group' for group 4, 'channel' for the channels, and
 * anything else for direct messages.
 */
const sectionsOf = (openChatIds: string[], unread: string[], collapsed = false, groups = [{ ...work, collapsed }]) =>
  sortChats({
    pinnedChatIds: [],
    openChatIds,
    placeOf: (id) => ({
      roomGroupId: id.startsWith('group') ? 4 : 0,
      isChannel: id.startsWith('channel'),
      isArchived: false,
      isListed: true,
      isUnread: unread.includes(id),
      isSilenced: false,
    }),
    groups,
    selectedChatId: '',
    drawnChatId: '',
    hideMuted: false,
    isFound: null,
  });

// Only the last section that had rows may grow. 'direct 2' has nothing below it, but 'channel 2'
// pushes 'direct 1' down. An unread chat in a collapsed group gets a row, which moves everything
// below the group.
it.each([
  ['a chat becomes unread', ['group 1', 'channel 1', 'direct 1'], ['channel 1'], false, true],
  ['a chat appears below all others', ['group 1', 'channel 1', 'direct 1', 'direct 2'], [], false, true],
  ['a chat appears at the end of a section', ['group 1', 'channel 1', 'channel 2', 'direct 1'], [], false, false],
  ['a chat disappears', ['group 1', 'direct 1'], [], false, false],
  ['a collapsed group shows a chat that is now unread', ['group 1', 'channel 1', 'direct 1'], ['group 1'], true, false],
])('returns whether the existing rows stay in place when %s', (_what, ids, unread, collapsed, isStill) => {
  const before = sectionsOf(['group 1', 'channel 1', 'direct 1'], [], collapsed);
  const latest = sectionsOf(ids, unread, collapsed);
  expect(isChatOrderUnchanged(before, latest)).toBe(isStill);
  // Whatever changed, the old rows with the new unread marks must count as unmoved.
  const still = withRowsOf(latest, before);
  expect(isChatOrderUnchanged(before, still)).toBe(true);
  // The unread set is taken over as the same object, while the rows and `unfolded` still come from
  // `before`.
  expect(still.channels.unread).toBe(latest.channels.unread);
});

it('the first chats appear in an empty list at once, although other changes wait while the pointer moves', () => {
  const latest = sectionsOf(['group 1', 'direct 1'], []);
  // An empty list may have no groups or just the header of one. Both count as having no rows, even
  // though the headers would differ in the first case.
  for (const groups of [[], [work]]) expect(isChatOrderUnchanged(sectionsOf([], [], false, groups), latest)).toBe(true);
});

it('a group that is collapsed on another device keeps its rows while the pointer moves, so that the rows below stay in place', () => {
  // The collapsed state is part of the header entry that is compared, '4 false' against '4 true'.
  // `withRowsOf` therefore has to keep the old state as well as the old rows.
  const before = sectionsOf(['group 1', 'direct 1'], []);
  expect(isChatOrderUnchanged(before, withRowsOf(sectionsOf(['group 1', 'direct 1'], [], true), before))).toBe(true);
});
