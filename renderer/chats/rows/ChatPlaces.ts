import type { RootState } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import { toChatId } from '../../foundation/utils/chatIds';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import { isChatListUnread, isSilenced } from '../store/unreadRules';

/** All that decides where the list shows a chat, and whether it does. */
export interface ChatPlace {
  roomGroupId: number;
  isChannel: boolean;
  isArchived: boolean;
  /** The chat may have a row. */
  isListed: boolean;
  isUnread: boolean;
  /** Muted, and nothing in it is meant for the person. */
  isSilenced: boolean;
}

function placeOf(chat: Chat, teams: Table<Team>): ChatPlace {
  return {
    roomGroupId: chat.roomGroupId ?? 0,
    isChannel: isChannelChat(chat),
    isArchived: chat.archived === true,
    // Of a group that the page knows nothing else of there is nothing to show.
    isListed: chat.isShowChat && (!chat.isGroupChat || teams.has(chat.teamId)),
    isUnread: isChatListUnread(chat, false),
    isSilenced: isSilenced(chat),
  };
}

const isSame = (one: ChatPlace, other: ChatPlace) =>
  (Object.keys(one) as Array<keyof ChatPlace>).every((member) => one[member] === other[member]);

/**
 * The places of all chats. Most of what happens in a chat doesn't touch its place, and no other chat is looked at then: so
 * a message costs the same in a list of ten chats and of thousands.
 */
export class ChatPlaces {
  private chats = Table.empty<Chat>();
  private teams = Table.empty<Team>();
  private readonly places = new Map<string, ChatPlace>();
  private version = 0;

  /** Takes over what has changed. The number that it gives moves on with each place that did. */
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

  get(id: string): ChatPlace | undefined {
    return this.places.get(id);
  }
}
