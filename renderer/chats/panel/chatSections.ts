import type { RoomGroup } from '../roomGroups/roomGroupsSlice';
import type { ChatPlace } from '../rows/ChatPlaces';

/** A section's chats, in their order. */
export interface SectionChats {
  /** All chats of the section, whether they have a row or not. */
  ids: string[];
  shown: string[];
  unread: Set<string>;
  /** What a folded group keeps showing: its unread chats, as long as its rows have lain still. */
  unfolded: Set<string>;
}

export interface ChatSections {
  pinned: SectionChats;
  groups: Array<RoomGroup & { chats: SectionChats }>;
  channels: SectionChats;
  direct: SectionChats;
}

interface SortedChats {
  pinnedChatIds: readonly string[];
  openChatIds: readonly string[];
  placeOf: (chatId: string) => ChatPlace | undefined;
  groups: readonly RoomGroup[];
  selectedChatId: string;
  /** The chat that is drawn as selected; none while something else lies over the conversation. */
  drawnChatId: string;
  hideMuted: boolean;
  /** While the person searches: whether a chat is what they look for. */
  isFound: ((chatId: string) => boolean) | null;
}

function emptySection(): SectionChats {
  const unread = new Set<string>();
  return { ids: [], shown: [], unread, unfolded: unread };
}

/** Puts each chat into its section. An archived channel is in none, except while it is open. */
export function sortChats(sorted: SortedChats): ChatSections {
  const { placeOf, selectedChatId, drawnChatId, hideMuted, isFound } = sorted;
  // A search finds the chats of the groups under channels and direct messages.
  const groups = (isFound ? [] : sorted.groups).map((group) => ({ ...group, chats: emptySection() }));
  const sectionOfGroup = new Map(groups.map(({ id, chats }) => [id, chats]));
  const sections = { pinned: emptySection(), groups, channels: emptySection(), direct: emptySection() };

  const add = ({ ids, shown, unread }: SectionChats, id: string, place: ChatPlace | undefined) => {
    ids.push(id);
    if (!place) return;
    const isHidden = hideMuted && place.isSilenced;
    if (place.isUnread && !isHidden) unread.add(id);
    const isWanted = isFound ? isFound(id) : !isHidden || id === drawnChatId;
    if (place.isListed && isWanted) shown.push(id);
  };
  for (const id of sorted.pinnedChatIds) add(sections.pinned, id, placeOf(id));
  for (const id of sorted.openChatIds) {
    const place = placeOf(id);
    const group = place?.roomGroupId ? sectionOfGroup.get(place.roomGroupId) : undefined;
    const section = group ?? (place?.isChannel ? sections.channels : sections.direct);
    const isPutAway = place?.isArchived && id !== selectedChatId && section !== sections.direct;
    if (!isPutAway) add(section, id, place);
  }
  return sections;
}

const startsWith = (ids: readonly string[], start: readonly string[]) => start.every((id, at) => id === ids[at]);

/** The rows of each section, from the top of the list on. */
const rowsOf = ({ pinned, groups, channels, direct }: ChatSections): string[][] => [
  pinned.shown,
  ...groups.map(({ id, collapsed, chats: { shown, unfolded } }) => [
    `${id} ${collapsed}`,
    ...(collapsed ? shown.filter((chatId) => unfolded.has(chatId)) : shown),
  ]),
  channels.shown,
  direct.shown,
];

/** From the top of the list on. */
export const allSections = ({ pinned, groups, channels, direct }: ChatSections): SectionChats[] => [
  pinned,
  ...groups.map(({ chats }) => chats),
  channels,
  direct,
];

/** Whether each row stays where it is. Others may come below the last one. */
export function areChatsStill(before: ChatSections, latest: ChatSections): boolean {
  // The first chats come with the person's groups, or into them.
  if (allSections(before).every(({ shown }) => shown.length === 0)) return true;
  const rows = rowsOf(latest);
  const rowsBefore = rowsOf(before);
  const last = rowsBefore.findLastIndex(({ length }) => length > 0);
  return (
    rows.length === rowsBefore.length &&
    rowsBefore.every((ids, at) => {
      const now = rows[at] ?? [];
      return startsWith(now, ids) && (at >= last || now.length === ids.length);
    })
  );
}

/** What is new in the sections, with each row where it was. */
export function withRowsOf(latest: ChatSections, before: ChatSections): ChatSections {
  const keep = (chats: SectionChats, now: SectionChats | undefined) => ({
    ...chats,
    unread: now?.unread ?? chats.unread,
  });
  return {
    pinned: keep(before.pinned, latest.pinned),
    groups: before.groups.map((group) => {
      const now = latest.groups.find(({ id }) => id === group.id);
      return { ...group, name: now?.name ?? group.name, chats: keep(group.chats, now?.chats) };
    }),
    channels: keep(before.channels, latest.channels),
    direct: keep(before.direct, latest.direct),
  };
}
