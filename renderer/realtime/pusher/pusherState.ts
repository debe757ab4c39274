import type { AppDispatch } from '../../foundation/store/store';
import type { PushChannel, PushClient } from './PushClient';

export type Id = string | number;

export interface PushContext {
  key: string;
  cluster: string;
  sessionId?: string | null;
  currentUserId?: Id | null;
  currentBusinessId?: Id | null;
  dispatch: AppDispatch;
  /** True when the tenant can authorize many channels in one request. */
  batchAuth: boolean;
}

interface DeferredInbox {
  userId?: string;
  subscribe: () => void;
}

/**
 * The user's personal channels and the company's settings channel, in the order in which they are subscribed after
 * connecting.
 */
export const inboxSlots = ['recorder', 'chat', 'settings', 'notepad'] as const;

/** The state of the page's only push connection. */
export const pusherState = {
  client: null as PushClient | null,
  context: null as PushContext | null,
  /** Keyed by name: the channels that the page has opened, oldest first. Some subscriptions may still be pending. */
  channels: new Map<string, PushChannel>(),

  /** Subscriptions that were requested before there was a connection. */
  deferred: {
    inboxes: {} as Partial<Record<(typeof inboxSlots)[number], DeferredInbox>>,
    rooms: new Set<string>(),
    presenceRooms: new Set<string>(),
  },
};

export function forgetDeferred(): void {
  pusherState.deferred = { inboxes: {}, rooms: new Set(), presenceRooms: new Set() };
}

export const isSelf = (userId: unknown): boolean => Number(userId) === Number(pusherState.context?.currentUserId);
