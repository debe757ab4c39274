import type { AppDispatch } from '../../foundation/store/store';
import type { PushChannel, PushClient } from './PushClient';

export type Id = string | number;

/** For whom the page is connected. */
export interface PushContext {
  key: string;
  cluster: string;
  sessionId?: string | null;
  currentUserId?: Id | null;
  currentBusinessId?: Id | null;
  dispatch: AppDispatch;
  /** The tenant authorizes many channels in one request. */
  batchAuth: boolean;
}

interface DeferredInbox {
  userId?: string;
  subscribe: () => void;
}

/** In the order in which they are subscribed once there is a connection. */
export const inboxSlots = ['recorder', 'chat', 'settings', 'notepad'] as const;

/** The page's one push connection. */
export const pusherState = {
  client: null as PushClient | null,
  context: null as PushContext | null,
  /** Every channel that the page holds, also while its subscription is under way, oldest first. */
  channels: new Map<string, PushChannel>(),

  /** What was asked for before there was a connection. */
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
