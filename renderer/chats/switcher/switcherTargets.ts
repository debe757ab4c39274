import { nameRank } from '../../foundation/searching/nameRank';
import type { Table } from '../../foundation/store/Table';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { nameOfChat } from '../store/chatDisplayName';
import { noteToSelfTitle } from '../store/noteToSelf';

/** An entry of the switcher: a conversation, a note, or a person with whom the user can start a conversation. */
export interface SendTarget {
  key: string;
  kind: 'channel' | 'group' | 'dm' | 'person' | 'note';
  chatId?: string;
  userId?: string;
  noteId?: string;
  /** True for a meeting note that the AI has written. */
  meetingNote?: boolean;
  name: string;
  /** Name from which the initials are taken if there is no photo. Missing if it is the same as `name`. */
  avatarName?: string;
  photo: string | null;
  unread: boolean;
  lastAt: number;
}

interface Sources {
  chatIds: readonly string[];
  chatsById: Table<Chat>;
  teamById: Table<Team>;
  peopleById: Table<Person>;
  meId: string | number | null | undefined;
  noteToSelf: boolean;
}

type ChatSources = Omit<Sources, 'meId' | 'noteToSelf'>;

function chatTarget(chat: Chat, { teamById, peopleById }: ChatSources): SendTarget | null {
  const { id, userId, isGroupChat, isNoteToSelf, unreadCount, lastMsgCreatedAt } = chat;
  const team = isGroupChat ? teamById.get(chat.teamId) : undefined;
  const person = isGroupChat ? undefined : peopleById.get(userId);
  if (!isNoteToSelf && !(team?.name || person?.name || chat.name)) return null;
  const ownPhoto = chat.photo || chat.imageUrl || null;
  return {
    key: id,
    kind: isChannelChat(chat) ? 'channel' : isGroupChat ? 'group' : 'dm',
    chatId: id,
    ...(!isGroupChat && userId && { userId: String(userId) }),
    name: nameOfChat(chat, team, person),
    ...(isNoteToSelf && { avatarName: person?.name }),
    photo: isNoteToSelf ? (person?.photo ?? null) : ownPhoto,
    unread: unreadCount > 0,
    lastAt: lastMsgCreatedAt || 0,
  };
}

export const collectChatTargets = (sources: ChatSources): SendTarget[] =>
  [...new Set(sources.chatIds)].flatMap((id) => {
    const chat = sources.chatsById.get(id);
    return (chat && !chat.archived && chatTarget(chat, sources)) || [];
  });

/**
 * Returns the conversations of the chat list, except archived ones, and the people who have no direct chat in that
 * list.
 */
export function collectSendTargets(sources: Sources): SendTarget[] {
  const { peopleById, meId, noteToSelf } = sources;
  const chats = collectChatTargets(sources);
  const partners = new Set(chats.map(({ userId }) => userId));
  const people = peopleById.rows().flatMap(({ id, name, photo }): SendTarget | never[] => {
    const userId = String(id);
    const isMe = userId === String(meId);
    if (!name || partners.has(userId) || (isMe && !noteToSelf)) return [];
    const shown = isMe ? { name: noteToSelfTitle(name), avatarName: name } : { name };
    return {
      key: `person:${userId}`,
      kind: 'person',
      userId,
      ...shown,
      photo: photo ?? null,
      unread: false,
      lastAt: 0,
    };
  });
  return [...chats, ...people];
}

const byName = new Intl.Collator();

/** Among equally good matches, conversations come first, then notes, then people. */
const kindRanks: Partial<Record<SendTarget['kind'], number>> = { note: 1, person: 2 };
const kindRank = ({ kind }: SendTarget) => kindRanks[kind] ?? 0;

/** Returns the matches for a text, best first. Without a text, returns the latest conversations. */
export function rankSendTargets(targets: readonly SendTarget[], query: string, limit = 10): SendTarget[] {
  const words = query
    .trim()
    .toLowerCase()
    .replace(/^[#@]+/, '');
  if (!words) {
    const conversations = targets.filter((target) => kindRank(target) === 0);
    return conversations.sort((one, other) => other.lastAt - one.lastAt).slice(0, limit);
  }
  const fitting = targets.flatMap((target) => {
    const score = nameRank(target.name, words);
    return score === null ? [] : { target, rank: score * 3 + kindRank(target) };
  });
  fitting.sort(
    (one, other) =>
      one.rank - other.rank ||
      other.target.lastAt - one.target.lastAt ||
      byName.compare(one.target.name, other.target.name),
  );
  return fitting.slice(0, limit).map(({ target }) => target);
}
