import { isAction } from '@reduxjs/toolkit';
import { log } from '../foundation/log/log';
import type { Asked } from '../foundation/session/ChangeLog';
import type { AppDispatch, AppThunk } from '../foundation/store/store';
import type { ChatConfigPayload } from '../server/apiSchemas/chatConfig';
import type { KnownChannel, Message, ParentThreadLine } from '../server/chatAdapters/records';
import type { Payload } from '../server/chatAdapters/valueRules';
import { isNotGiven } from '../server/isNotGiven';
import { isRefused } from '../server/lostAnswers/fateOf';

type Id = string | number;

/**
 * The events that features join. The stores of chats, messages and people are changed before a hook runs, so a feature
 * only looks after what it keeps itself.
 *
 * A feature joins in a module that the page loads at its start, with one line an event:
 *
 *     onRealtime('messageEdited', ({ serverId, body }) => applyThreadEdit(serverId, body));
 *
 * An action or thunk that the hook gives is dispatched. A hook that fails is logged and stops no other. One of the
 * "Stale" events must let the failure of its reading out: it then runs again a little later, unless the server has refused.
 */
export interface RealtimeEvents {
  /** The tenant's chat configuration, at the sign-in and after each change. */
  chatConfigRead: ChatConfigPayload;

  /** Events may have been missed: read again what is shown. */
  roomListStale: undefined;
  openRoomStale: { markRead: boolean };
  threadsStale: undefined;
  /** Whatever else of the chats changes by events alone, after a lost connection. */
  othersStale: undefined;
  /** The same of the features that people without chat have as well. */
  appsStale: undefined;

  /** Something happened in a room that the list doesn't have. */
  unlistedRoomHeard: { roomId: Id };
  /** A room as the server has it now. */
  roomRead: { room: Payload; asked: Asked };
  /** The chat that the room had in the list. */
  roomLeft: { roomId: number; chatId: string | null };
  /** From here on the room tells of its changes. What happened there since it was last read may have been missed. */
  roomHeard: { roomId: Id };
  roomRestored: { roomId: number };
  roomMembersChanged: { roomId: Id };
  memberRemoved: { roomId: Id; userId: Id };
  memberRoleChanged: { roomId: Id; userId: Id; role: 'admin' | 'member' };
  /** Messages of the room were changed or removed: what counts or quotes them may be out of date. */
  roomRecounted: { roomId: Id };
  /** The person has read all of the room, here or elsewhere: mentions there count no more. */
  roomCleared: { roomId: Id };
  /** The server counts unread messages in a room of the list, perhaps because the person has marked it. */
  roomUnread: { roomId: Id; isMarked: boolean };
  /** The person's unread mentions, in one room or another. */
  mentionsChanged: { roomId: Id };
  /** Threads that the person follows. */
  threadsChanged: { roomId: Id; rootId: Id };

  /** The person has read or followed a thread here: what lists or counts threads is out of date. */
  threadRead: { roomId: Id; rootId: Id };
  threadFollowed: { roomId: Id; rootId: Id; following: boolean };

  /** A message by somebody else that the page didn't have, in a chat of the list. `key` is the store's. */
  messageArrived: { chatId: string; key: string };
  /** One that the person has sent on another device, in mention markup. */
  ownMessageArrived: { chatId: string; body: string };
  threadReplied: { chatId: string; roomId: Id; message: Payload; isSelf: boolean };
  messageEdited: { roomId: Id; serverId: number; body: string; mentionChannels?: KnownChannel[] };
  /** Fields of a message that changed; for copies of it, as the thread panel has. */
  messagePatched: { roomId: Id; serverId: number; patch: Partial<Message> };
  /** Something about the message has changed, and the event doesn't tell what. */
  messageOutdated: { roomId: number; serverId: number };
  messageRemoved: {
    roomId: Id;
    serverId: number;
    removed: Message | null;
    parentThread: ParentThreadLine | null;
    /** The person has deleted it here. */
    isOwn?: boolean;
  };
  messageAcknowledged: { roomId: Id; serverId: number; isBySelf: boolean };
  /** A message came that asks somebody for something. */
  cardArrived: undefined;
  cardChanged: { roomId: Id; serverId: number; card: unknown };
  pollChanged: { roomId: Id; serverId: number; poll: unknown };
  escalationChanged: { roomId: Id; serverId: number };

  /** The person has done nothing at this device for a minute: what comes from here on is unseen. */
  personLeft: undefined;
  /** They are at it again, perhaps from another one, where they changed what no event tells of. */
  personBack: undefined;

  /** Do Not Disturb has ended, by hand or by itself. */
  pauseEnded: undefined;

  reminderDue: { roomId: number; serverId: number; reminderId: number | null };
  /** These three as they were sent. */
  messagePinned: Payload;
  ownStatusChanged: Payload;
  scheduledMessagesChanged: Payload;

  /** The session ends: what still has to reach the server has to be sent in this moment. */
  signingOut: undefined;

  /** The person clicked a notification that is about one message. */
  messageWanted: { roomId: Id; serverId: Id };
}

export type RealtimeEvent = keyof RealtimeEvents;
type Arguments<Event extends RealtimeEvent> = RealtimeEvents[Event] extends undefined ? [] : [RealtimeEvents[Event]];
type Hook<Event extends RealtimeEvent> = (...payload: Arguments<Event>) => unknown;

const hooks = new Map<RealtimeEvent, Set<Hook<never>>>();

/** Gives what ends the hook. */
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
    // Asked again, the server would say the same.
    return isRefused(failure) || isNotGiven(failure);
  }
}

/** The hooks of an event, each by itself. The promise never rejects; it is false for what another try may bring. */
export function hooksOf<Event extends RealtimeEvent>(
  event: Event,
  ...payload: Arguments<Event>
): AppThunk<Promise<boolean>>[] {
  const joined = [...(hooks.get(event) ?? [])] as Hook<Event>[];
  return joined.map((hook) => (dispatch) => run(dispatch, event, () => hook(...payload)));
}

/** Runs the hooks of an event at once; false when one of them should be tried again. */
export const announce =
  <Event extends RealtimeEvent>(event: Event, ...payload: Arguments<Event>): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const outcomes = await Promise.all(hooksOf(event, ...payload).map((hook) => dispatch(hook)));
    return outcomes.every(Boolean);
  };
