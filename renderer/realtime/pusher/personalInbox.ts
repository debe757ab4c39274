/*
 * Builds the subscribe and unsubscribe functions for a feature's personal channel. With a push
 * client and a business ID, subscribing opens the channel at once; otherwise it stores a closure
 * in the shared deferred state that repeats the call. A slot holds one waiting request, so a newer
 * one replaces the older.
 */
import { log } from '../../foundation/log/log';
import { leaveChannel, openChannel } from './channelRegistry';
import type { PushChannel } from './PushClient';
import { type Id, pusherState } from './pusherState';

interface Inbox<Handlers> {
  slot: 'recorder' | 'notepad';
  /** Name of the subscription in log messages. */
  operation: string;
  channelName: (userId: Id, businessId: Id) => string;
  bind: (channel: PushChannel, handlers: Handlers) => void;
}

/**
 * Returns functions that subscribe and leave the user's own channel for one feature, for example the notepad. The
 * subscription waits for the push connection.
 */
export function personalInbox<Handlers>({ slot, operation, channelName, bind }: Inbox<Handlers>) {
  const businessOf = (businessId?: Id | null) => businessId || pusherState.context?.currentBusinessId;

  function subscribe(
    userId: Id | null | undefined,
    businessId: Id | null | undefined,
    handlers: Handlers,
  ): PushChannel | null {
    if (!userId) {
      log.error(`[tarnisPusher] ${operation}: missing userId, refusing to subscribe`);
      return null;
    }
    const business = businessOf(businessId);
    if (!pusherState.client || !business) {
      // Keeps the businessId as it was passed, so an omitted one is looked up in the context again
      // when the closure runs.
      const again = () => subscribe(userId, businessId, handlers);
      pusherState.deferred.inboxes[slot] = { userId: String(userId), subscribe: again };
      return null;
    }
    return openChannel(channelName(userId, business), (channel) => bind(channel, handlers));
  }

  function unsubscribe(userId?: Id | null, businessId?: Id | null): void {
    if (!userId) return;
    const { inboxes } = pusherState.deferred;
    // Leaves a waiting request of another user in place. IDs are compared as strings, so 7 matches
    // '7'.
    if (inboxes[slot]?.userId === String(userId)) delete inboxes[slot];
    const business = businessOf(businessId);
    if (business) leaveChannel(channelName(userId, business));
  }

  return { subscribe, unsubscribe };
}
