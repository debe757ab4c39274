/*
 * Gathers the handlers of push events and the controls of the realtime session in one object and
 * registers it with `lateBound`. Most entries are imported and listed unchanged, while a few have
 * no handler of their own and hand their payload straight to the feature hooks through `announce`.
 * Because entries are looked up by name, each key must match the name that the push connection
 * dispatches. The bare import of `missedReminders` takes no name from that module, but it makes
 * the module run when this one loads.
 */
import { lateBound } from '../foundation/lateBound';
import { focusRoomFromIpc } from '../notifications/focusRoomFromIpc';
import { notifyDesktop } from '../notifications/notifyDesktop';
import { clearBadge, setBadgeFromUnread } from '../notifications/unreadBadge';
import type { Payload } from '../server/chatAdapters/valueRules';
import { announce } from './featureHooks';
import { chatMediaFailed, chatMediaReady } from './messages/chatMedia';
import { messageAcknowledged } from './messages/messageAcknowledged';
import { messageDeleted, messageUpdated } from './messages/messageChanges';
import { messageCreated } from './messages/messageCreated';
import { messageReacted, messageReactionsCounted } from './messages/reactionEvents';
import { messageDelivered, messageRead } from './messages/receipts';
import './notices/missedReminders';
import { reminderDue } from './notices/reminderDue';
import { selfPresenceStateChanged, startIdleWatcher, stopIdleWatcher } from './presence/idleWatcher';
import {
  presenceMemberAdded,
  presenceMemberRemoved,
  presenceSnapshot,
  presenceStateChanged,
} from './presence/presenceEvents';
import { setSelfPresenceState, startPresenceHeartbeat, stopPresenceHeartbeat } from './presence/presenceHeartbeat';
import { stopPresenceSubscriptions, syncPresenceSubscriptions } from './presence/presenceSubscriptions';
import { typingChanged, typingStopped } from './presence/typingEvents';
import { askAiActionUpserted } from './rooms/askAiActionUpserted';
import { connectionStateChanged } from './rooms/connectionStateChanged';
import { inboxUnreadChanged } from './rooms/inboxUnreadChanged';
import { memberRemoved, memberRoleChanged } from './rooms/memberEvents';
import { noticeInterrupt } from './rooms/noticeInterrupt';
import { roomDeleted, roomPolicyChanged, roomRestored, roomUpdated, threadsChanged } from './rooms/roomEvents';
import { bootstrap } from './session/bootstrap';
import { chatSettingsUpdated, refreshChatConfig } from './session/chatConfig';
import { closeRoom, openRoom } from './session/openRoom';
import { catchUpAfterFirstSubscribe, firstSubscribeNeedsCatchUp, resyncChatsAfterReconnect } from './session/resync';
import { teardown } from './session/teardown';
import { tarnisRealtimeSliceActions } from './state/tarnisRealtimeSlice';
import { ensureTypingSweep, stopTypingSweep, sweepTypingOnce } from './state/typingSweep';

/**
 * These two are plain slice actions without a thunk around them, so the payload goes to the
 * reducer as it is. `messageCreated` dispatches the same two to clear the state when a finished
 * answer arrives.
 */
const { aiTypingChanged, aiStreamChanged } = tarnisRealtimeSliceActions;

/**
 * The push connection dispatches these actions by name. Some are only for other modules, for example to start and stop
 * the connection.
 */
export const TarnisRealtimeActions = {
  // The wrapper passes nothing on, so arguments given to this entry are dropped.
  bootstrap: () => bootstrap(),
  teardown,
  openRoom,
  closeRoom,
  resyncChatsAfterReconnect,
  firstSubscribeNeedsCatchUp,
  catchUpAfterFirstSubscribe,
  refreshChatConfig,
  chatSettingsUpdated,
  messageCreated,
  messageRead,
  messageDelivered,
  messageReacted,
  messageReactionsCounted,
  messageUpdated,
  messageDeleted,
  messageAcknowledged,
  inboxUnreadChanged,
  roomDeleted,
  roomRestored,
  roomPolicyChanged,
  roomUpdated,
  memberRemoved,
  memberRoleChanged,
  threadsChanged,
  // `announce` returns a thunk, so nothing happens until the result is dispatched. It then
  // resolves to false if a hook failed and should be called again.
  roomHeard: (room: { roomId: string }) => announce('roomHeard', room),
  messagePinned: (payload: Payload) => announce('messagePinned', payload),
  reminderDue,
  noticeInterrupt,
  // Without a registered hook this event has no effect, and its thunk resolves to true.
  ownStatusChanged: (payload: Payload) => announce('ownStatusChanged', payload),
  scheduledMessagesChanged: (payload: Payload) => announce('scheduledMessagesChanged', payload),
  chatMediaReady,
  chatMediaFailed,
  presenceSnapshot,
  presenceMemberAdded,
  presenceMemberRemoved,
  presenceStateChanged,
  typingChanged,
  typingStopped,
  sweepTypingOnce,
  ensureTypingSweep,
  stopTypingSweep,
  aiTypingChanged,
  aiStreamChanged,
  askAiActionUpserted,
  connectionStateChanged,
  startIdleWatcher,
  stopIdleWatcher,
  selfPresenceStateChanged,
  startPresenceHeartbeat,
  stopPresenceHeartbeat,
  setSelfPresenceState,
  syncPresenceSubscriptions,
  stopPresenceSubscriptions,
  notifyDesktop,
  setBadgeFromUnread,
  clearBadge,
  focusRoomFromIpc,
};

declare module '../foundation/lateBound' {
  // Merges the slot's type into the interface of `lateBound`. The type is derived from the object,
  // so a new entry above needs no second declaration.
  interface LateBoundSlots {
    TarnisRealtimeActions: typeof TarnisRealtimeActions;
  }
}

// Must stay below the object, because a `const` can't be read before it is initialized. The slot
// is filled only once this module has been loaded.
lateBound.setTarnisRealtimeActions(TarnisRealtimeActions);
