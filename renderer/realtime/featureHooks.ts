import { isAction } from '@reduxjs/toolkit';
import { log } from '../foundation/log/log';
import type { RequestNumber } from '../foundation/session/ChangeLog';
import type { AppDispatch, AppThunk } from '../foundation/store/store';
import type { ChatConfigPayload } from '../server/apiSchemas/chatConfig';
import type { KnownChannel, Message, ParentThreadLine } from '../server/chatAdapters/records';
import type { Payload } from '../server/chatAdapters/valueRules';
import { isMissingOrForbidden } from '../server/isMissingOrForbidden';
import { isRefused } from '../server/lostResponses/outcomeOfChange';

type Id = string | number;

/**
 * Features add hooks for these events with `onRealtime`, usually in their `joinRealtime.ts`. When a hook runs, the
 * stores of chats, messages and people may not be updated yet. If a hook returns an action or a thunk, it is
 * dispatched. After a "Stale" event, features must load their data again. Their hooks must not catch the error of a
 * failed request, because only failed hooks are called again.
 */
export interface RealtimeEvents {
  /** The chat configuration has been loaded: after the sign-in, after a change, or after a lost connection. */
  chatConfigLoaded: ChatConfigPayload;

  /** The room list may be outdated, for example because events were missed, so it must be loaded again. */
  roomListStale: undefined;
  openRoomStale: { markRead: boolean };
  threadsStale: undefined;
  /**
   * Chat events may have been missed while the connection was lost, so chat features must reload their data. The room
   * list, the open room and the threads have their own events for this.
   */
  othersStale: undefined;
  /** Events may have been missed, so features outside the chat, such as the recorder, must reload their data. */
  appsStale: undefined;

  /** An event is about a room that the chat list doesn't contain, so the room must be loaded. */
  unlistedRoomHeard: { roomId: Id };
  /**
   * A room in the chat list was loaded again because it may have changed. Other requests for a room don't cause this
   * event.
   */
  roomReloaded: { room: Payload; asked: RequestNumber };
  /** The room was deleted, or the user is no longer in it. `chatId` is the room's chat in the list. */
  roomLeft: { roomId: number; chatId: string | null };
  /**
   * The page has subscribed to the room's events. It may have missed earlier ones, so the room must be loaded again.
   */
  roomHeard: { roomId: Id };
  roomRestored: { roomId: number };
  roomMembersChanged: { roomId: Id };
  memberRemoved: { roomId: Id; userId: Id };
  memberRoleChanged: { roomId: Id; userId: Id; role: 'admin' | 'member' };
  /** Messages of the room were changed or deleted. Unread counts and quoted messages may be outdated. */
  roomRecounted: { roomId: Id };
  /** The user has read the whole room, here or on another device. Mentions in it no longer count as unread. */
  roomMarkedRead: { roomId: Id };
  /** A room in the chat list has unread messages. `isMarked` is true when the user has marked them as unread. */
  roomUnread: { roomId: Id; isMarked: boolean };
  mentionsChanged: { roomId: Id };
  /** A thread that the user follows has changed. */
  threadsChanged: { roomId: Id; rootId: Id };

  /** The user has read a thread on this device, so lists and counts of threads must be updated. */
  threadRead: { roomId: Id; rootId: Id };
  threadFollowed: { roomId: Id; rootId: Id; following: boolean };

  /**
   * A new message from somebody else has arrived in a chat of the chat list. `key` is the message's key in the store.
   */
  messageArrived: { chatId: string; key: string };
  /** A message that the user has sent from another device. `body` contains mention markup. */
  ownMessageArrived: { chatId: string; body: string };
  threadReplied: { chatId: string; roomId: Id; message: Payload; isSelf: boolean };
  messageEdited: { roomId: Id; serverId: number; body: string; mentionChannels?: KnownChannel[] };
  /** Some fields of a message have changed. For features with a copy of the message, such as the thread panel. */
  messagePatched: { roomId: Id; serverId: number; patch: Partial<Message> };
  /** A message has changed, but the event doesn't say how, so the message must be loaded again. */
  messageOutdated: { roomId: number; serverId: number };
  messageRemoved: {
    roomId: Id;
    serverId: number;
    removed: Message | null;
    parentThread: ParentThreadLine | null;
    /** True when the user has deleted the message on this device. */
    isOwn?: boolean;
  };
  messageAcknowledged: { roomId: Id; serverId: number; isBySelf: boolean };
  /** A message has arrived that contains a request from a connected app, for example for an approval. */
  cardArrived: undefined;
  cardChanged: { roomId: Id; serverId: number; card: unknown };
  pollChanged: { roomId: Id; serverId: number; poll: unknown };
  escalationChanged: { roomId: Id; serverId: number };

  /**
   * The user has not used the app's window for a minute, the screen was locked, or the computer went to sleep. Messages
   * that arrive from now on count as unseen.
   */
  personLeft: undefined;
  /**
   * The user is active again. Features must reload data for which the server sends no events, because the user may have
   * changed it on another device.
   */
  personBack: undefined;

  /** The user has ended do-not-disturb, or its time is over. */
  pauseEnded: undefined;

  reminderDue: { roomId: number; serverId: number; reminderId: number | null };
  /** The server's payload, with an added `roomId`. The next two events have only the server's payload. */
  messagePinned: Payload;
  ownStatusChanged: Payload;
  scheduledMessagesChanged: Payload;

  /** The user is signing out. Features must send their last requests now. */
  signingOut: undefined;

  /** The user has clicked a notification about this message. */
  messageWanted: { roomId: Id; serverId: Id };
}

export type RealtimeEvent = keyof RealtimeEvents;
type Arguments<Event extends RealtimeEvent> = RealtimeEvents[Event] extends undefined ? [] : [RealtimeEvents[Event]];
type Hook<Event extends RealtimeEvent> = (...payload: Arguments<Event>) => unknown;

const hooks = new Map<RealtimeEvent, Set<Hook<never>>>();

/** Adds a hook for an event. Returns a function that removes the hook. */
export function onRealtime<Event extends RealtimeEvent>(event: Event, hook: Hook<Event>): () => void {
  const joined = hooks.get(event) ?? new Set();
  hooks.set(event, joined.add(hook as Hook<never>));
  return () => void joined.delete(hook as Hook<never>);
}

async function run(dispatch: AppDispatch, event: string, work: () => unknown): Promise<boolean> {
  try {
    const given = work();
    await (typeof given === 'function' || isAction(given) ? dispatch(given as AppThunk<unknown>) : given);
    return true;
  } catch (failure) {
    log.error(`[tarnisRealtime ${event}]`, failure);
    // If the server has rejected the request, calling the hook again would not help.
    return isRefused(failure) || isMissingOrForbidden(failure);
  }
}

/**
 * Returns a thunk for each hook of an event. The thunk never rejects, but resolves to false if the hook should be
 * called again later.
 */
export function hooksOf<Event extends RealtimeEvent>(
  event: Event,
  ...payload: Arguments<Event>
): AppThunk<Promise<boolean>>[] {
  const joined = [...(hooks.get(event) ?? [])] as Hook<Event>[];
  return joined.map((hook) => (dispatch) => run(dispatch, event, () => hook(...payload)));
}

/** Calls all hooks of an event. Resolves to false when one of them should be called again later. */
export const announce =
  <Event extends RealtimeEvent>(event: Event, ...payload: Arguments<Event>): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const outcomes = await Promise.all(hooksOf(event, ...payload).map((hook) => dispatch(hook)));
    return outcomes.every(Boolean);
  };
