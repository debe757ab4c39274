import { log } from '../../foundation/log/log';
import { openChannel } from './channelRegistry';
import type { PushChannel } from './PushClient';
import { type Id, pusherState } from './pusherState';

interface Inbox<Handlers> {
  slot: 'recorder' | 'notepad';
  /** For the log. */
  operation: string;
  channelName: (userId: Id, businessId: Id) => string;
  bind: (channel: PushChannel, handlers: Handlers) => void;
}

/** A feature's own channel for one person. It waits until the person's business is known. */
export const personalInbox = <Handlers>({ slot, operation, channelName, bind }: Inbox<Handlers>) =>
  function subscribe(
    userId: Id | null | undefined,
    businessId: Id | null | undefined,
    handlers: Handlers,
  ): PushChannel | null {
    if (!userId) {
      log.error(`[tarnisPusher] ${operation}: missing userId, refusing to subscribe`);
      return null;
    }
    const business = businessId || pusherState.context?.currentBusinessId;
    if (!pusherState.client || !business) {
      pusherState.deferred.inboxes[slot] = () => subscribe(userId, businessId, handlers);
      return null;
    }
    return openChannel(channelName(userId, business), (channel) => bind(channel, handlers));
  };
