import type { RootState } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import { toChatId } from '../../foundation/utils/chatIds';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { isChatListUnread, isSilenced } from '../store/unreadRules';

/** The data that decide whether the chat list shows a chat, and in which section. */
export interface ChatPlacement {
  roomGroupId: number;
  isChannel: boolean;
  isArchived: boolean;
  /** False when the chat has no row, not even in a search. */
  isListed: boolean;
  isUnread: boolean;
  /** True when the chat is muted and has no mention, reply or important message for the user. */
  isSilenced: boolean;
}

function placeOf(chat: Chat, teams: Table<Team>): ChatPlacement {
  return {
    roomGroupId: chat.roomGroupId ?? 0,
    isChannel: isChannelChat(chat),
    isArchived: chat.archived === true,
    // A group isn't listed until its team data is loaded, which contains the group's name.
    isListed: chat.isShowChat && (!chat.isGroupChat || teams.has(chat.teamId)),
    isUnread: isChatListUnread(chat, false),
    isSilenced: isSilenced(chat),
  };
}

const isSame = (one: ChatPlacement, other: ChatPlacement) =>
  (Object.keys(one) as Array<keyof ChatPlacement>).every((member) => one[member] === other[member]);

/**
 * Knows in which section each chat belongs. Checks only changed chats, so that a new message is handled equally fast
 * with ten or thousands of chats.
 */
export class ChatPlacements {
  private chats = Table.empty<Chat>();
  private teams = Table.empty<Team>();
  private readonly places = new Map<string, ChatPlacement>();
  private version = 0;

  /**
   * Reads the changed chats from the Redux state. Returns a version number, which increases when a change could move a
   * chat in the list.
   */
  update({ chats: { byId }, teamData: { teamById } }: Pick<RootState, 'chats' | 'teamData'>): number {
    if (byId === this.chats && teamById === this.teams) return this.version;
    const rooms = [...teamById.keysChangedSince(this.teams)].map((room) => toChatId(room, true));
    for (const id of new Set([...byId.keysChangedSince(this.chats), ...rooms])) this.place(id, byId.get(id), teamById);
    this.chats = byId;
    this.teams = teamById;
    return this.version;
  }

  private place(id: string, chat: Chat | undefined, teams: Table<Team>): void {
    const known = this.places.get(id);
    const place = chat && placeOf(chat, teams);
    if (known === place || (known && place && isSame(known, place))) return;
    if (place) this.places.set(id, place);
    else this.places.delete(id);
    this.version += 1;
  }

  get(id: string): ChatPlacement | undefined {
    return this.places.get(id);
  }
}
