/*
 * Decides whether the user may write in a chat and whether a full group can be offered for
 * conversion. The rules are plain functions over a `PostingContext`, and `selectCanPostIn`
 * collects that context from the store.
 */
import { selectCurrentUserId } from '../../auth/authSelectors';
import { reachesLimit } from '../../channels/channelsSelectors';
import type { RootState } from '../../foundation/store/store';
import type { Team } from '../../people/teams/teamDataSlice';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { composerNoticeFor } from './composerNoticeFor';

export interface PostingContext {
  chat: Chat;
  /** The room's team data. Null for a direct chat. */
  team: Pick<Team, 'isChatEnabled' | 'convSubType' | 'memberCount'> | null | undefined;
  person: Pick<Person, 'isRestricted'> | undefined;
}

/**
 * A `null` or `undefined` setting leaves private chats on. Only a value that is present and falsy,
 * such as `false` or `0`, turns them off, and only for direct chats.
 */
export const arePrivateChatsOff = ({ isGroupChat }: Pick<Chat, 'isGroupChat'>, allowPrivateChats: unknown): boolean =>
  isGroupChat === false && allowPrivateChats != null && !allowPrivateChats;

export function canPostIn({ chat, team, person }: PostingContext, allowPrivateChats: unknown): boolean {
  // A notice is enough to refuse, so an archived channel stays read-only even if its `canSendIM`
  // is true.
  if (composerNoticeFor(chat) || arePrivateChatsOff(chat, allowPrivateChats)) return false;
  // Only an explicit `false` in `isChatEnabled` blocks a room. A team that isn't in the store yet
  // doesn't.
  return Boolean(chat.canSendIM) && !person?.isRestricted && (!chat.isGroupChat || team?.isChatEnabled !== false);
}

export function selectCanPostIn(state: RootState, chat: Chat): boolean {
  const team = chat.isGroupChat ? state.teamData.teamById.get(chat.teamId) : null;
  const person = state.peopleData.peopleById.get(selectCurrentUserId(state));
  return canPostIn({ chat, team, person }, state.auth.conf.AllowPrivateChats);
}

/** True when the group is full and the user has the right to convert it to a channel. */
export function isGroupFull(
  { chat, team, person }: PostingContext,
  { canCreateChannels, limit }: { canCreateChannels: boolean; limit: number },
): boolean {
  // The chat's own count wins, even when it is 0. The team's count is used only when the chat has
  // none.
  const memberCount = chat.memberCount ?? team?.memberCount;
  const mayConvert = canCreateChannels && chat.isRoomAdmin === true && !person?.isRestricted;
  return chat.isGroupChat && team?.convSubType === 'A' && mayConvert && reachesLimit(memberCount, limit);
}
