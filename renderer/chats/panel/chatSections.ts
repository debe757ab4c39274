import type { RoomGroup } from '../roomGroups/roomGroupsSlice';
import type { ChatPlacement } from '../rows/ChatPlacements';

/** The chats of a section, from top to bottom. */
export interface SectionChats {
  /** IDs of all chats in the section, including those without a row, for example muted chats that the user hides. */
  ids: string[];
  shown: string[];
  unread: Set<string>;
  /**
   * The unread chats that a collapsed group still shows. Updated later than `unread` if a row would otherwise move
   * under the pointer.
   */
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
  placeOf: (chatId: string) => ChatPlacement | undefined;
  groups: readonly RoomGroup[];
  selectedChatId: string;
  /** The chat whose row is highlighted. Empty while another view covers the conversation. */
  drawnChatId: string;
  hideMuted: boolean;
  /** Returns true for chats that match the search. Null when there is no search. */
  isFound: ((chatId: string) => boolean) | null;
}

function emptySection(): SectionChats {
  const unread = new Set<string>();
  return { ids: [], shown: [], unread, unfolded: unread };
}

/** Puts each chat into its section. Archived channels are left out, except for the open one and pinned ones. */
export function sortChats(sorted: SortedChats): ChatSections {
  const { placeOf, selectedChatId, drawnChatId, hideMuted, isFound } = sorted;
  // A search shows no groups. Their chats appear under channels and direct messages.
  const groups = (isFound ? [] : sorted.groups).map((group) => ({ ...group, chats: emptySection() }));
  const sectionOfGroup = new Map(groups.map(({ id, chats }) => [id, chats]));
  const sections = { pinned: emptySection(), groups, channels: emptySection(), direct: emptySection() };

  const add = ({ ids, shown, unread }: SectionChats, id: string, place: ChatPlacement | undefined) => {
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

/** Returns the visible rows of each section, from top to bottom. A group begins with an entry for its header. */
const rowsOf = ({ pinned, groups, channels, direct }: ChatSections): string[][] => [
  pinned.shown,
  ...groups.map(({ id, collapsed, chats: { shown, unfolded } }) => [
    `${id} ${collapsed}`,
    ...(collapsed ? shown.filter((chatId) => unfolded.has(chatId)) : shown),
  ]),
  channels.shown,
  direct.shown,
];

/** Returns the sections from top to bottom. */
export const allSections = ({ pinned, groups, channels, direct }: ChatSections): SectionChats[] => [
  pinned,
  ...groups.map(({ chats }) => chats),
  channels,
  direct,
];

/** Returns true when the change from `before` to `latest` moves no row. New rows at the end of the list don't count. */
export function isChatOrderUnchanged(before: ChatSections, latest: ChatSections): boolean {
  // If there were no rows before, none can move.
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

/** Returns the rows of `before` with the names and unread marks of `latest`. */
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
