import { searchScopeName } from '../../conversation/panel/header/searchScopeName';
import type { Table } from '../../foundation/store/Table';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import { noteToSelfTitle } from '../store/noteToSelf';

/** A conversation, or a person whom one could begin one with. Notes will be a kind of their own. */
export interface SendTarget {
  key: string;
  kind: 'channel' | 'group' | 'dm' | 'person';
  chatId?: string;
  userId?: string;
  name: string;
  /** Whose initials the picture shows, where that isn't the name. */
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

function chatTarget(chat: Chat, { teamById, peopleById }: Sources): SendTarget | null {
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
    name: searchScopeName(chat, team, person),
    ...(isNoteToSelf && { avatarName: person?.name }),
    photo: isNoteToSelf ? (person?.photo ?? null) : ownPhoto,
    unread: unreadCount > 0,
    lastAt: lastMsgCreatedAt || 0,
  };
}

/** Everything that can be named to get to a conversation. */
export function collectSendTargets(sources: Sources): SendTarget[] {
  const { chatIds, chatsById, peopleById, meId, noteToSelf } = sources;
  const chats = [...new Set(chatIds)].flatMap((id) => {
    const chat = chatsById.get(id);
    return (chat && !chat.archived && chatTarget(chat, sources)) || [];
  });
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

const WORD_START = /[\s\-_.]+/;
const byName = new Intl.Collator();

/** How well a name fits, the best being 0; null when it doesn't. */
function scoreOf(name: string, words: string): number | null {
  const lowered = name.toLowerCase().replace(/^#/, '');
  const at = lowered.indexOf(words);
  if (at <= 0) return at < 0 ? null : 0;
  return lowered.split(WORD_START).some((word) => word.startsWith(words)) ? 1 : 2;
}

/** The targets that a text may mean, the likeliest first; without a text the latest conversations. */
export function rankSendTargets(targets: readonly SendTarget[], query: string, limit = 10): SendTarget[] {
  const words = query
    .trim()
    .toLowerCase()
    .replace(/^[#@]+/, '');
  if (!words) {
    const conversations = targets.filter(({ kind }) => kind !== 'person');
    return conversations.sort((one, other) => other.lastAt - one.lastAt).slice(0, limit);
  }
  const fitting = targets.flatMap((target) => {
    const score = scoreOf(target.name, words);
    return score === null ? [] : { target, rank: score * 2 + Number(target.kind === 'person') };
  });
  fitting.sort(
    (one, other) =>
      one.rank - other.rank ||
      other.target.lastAt - one.target.lastAt ||
      byName.compare(one.target.name, other.target.name),
  );
  return fitting.slice(0, limit).map(({ target }) => target);
}
