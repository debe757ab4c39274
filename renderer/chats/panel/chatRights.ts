/*
 * Derives from the store what the current user may do in the chat list. A restriction overrides
 * the checks for starting chats and creating channels, but not the other two rights.
 */
import { selectCanCreateChannels } from '../../channels/channelsSelectors';
import { isFeatureSupported } from '../../foundation/identity/appIdentity';
import type { RootState } from '../../foundation/store/store';
import { canStartNewChat } from '../../people/startChat/canStartNewChat';

/** What the user may do in the chat list. */
export interface ChatRights {
  isRestricted: boolean;
  canStartChats: boolean;
  canCreateChannels: boolean;
  /** True when the company allows groups and channels. */
  hasGroupChats: boolean;
  canMarkAllRead: boolean;
}

export function selectChatRights(state: RootState): ChatRights {
  const { conf, currentUserId } = state.auth;
  const person = state.peopleData.peopleById.get(currentUserId);
  // A user whose record isn't loaded counts as not restricted.
  const isRestricted = person?.isRestricted === true;
  // This is a new object on each call, so callers must compare its fields, not the reference.
  return {
    isRestricted,
    canStartChats: !isRestricted && canStartNewChat(conf, person),
    canCreateChannels: !isRestricted && selectCanCreateChannels(state),
    hasGroupChats: conf.GroupChatsEnabled !== false,
    canMarkAllRead: isFeatureSupported('markAsReadConvFeature', conf.VuzirodezVersion ?? null),
  };
}
