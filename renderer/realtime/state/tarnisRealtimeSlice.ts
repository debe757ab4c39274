/*
 * Keeps what events report about rooms: who is present, what was read or delivered, who is typing
 * and what Ask AI is writing. Most reducers ignore an event without a room ID, and IDs used as
 * keys become strings, so 4 and '4' mean the same room. Typing and Ask AI actions get their time
 * in `prepare`, before the reducer runs. Expired typing entries stay until `typingPruned` is
 * dispatched, which the typing sweep does. Changes to state are made on Immer drafts, so a reducer
 * that changes nothing leaves the state object as it was.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import {
  type AiStream,
  type AiStreamChange,
  type AiTyping,
  type AiTypingChange,
  changeAiStream,
  changeAiTyping,
} from './askAiLive';
import { type RoomTable, roomEntry, setRoomEntry } from './roomTable';

type Id = string | number;
type ByRoom<Value> = Record<string, Value>;
type ByUser<Value> = Record<string, Value>;

/** A member of a presence channel. Depending on the event, the ID is in `id` or in `user_id`. */
export interface PresenceMember {
  id?: Id | null;
  user_id?: Id | null;
  info?: unknown;
}

/** Keyed by user ID: the last message that the user has read, or that was delivered to them. */
export type Receipts = ByUser<Id>;

interface TarnisRealtimeState {
  presenceByRoom: ByRoom<PresenceMember[]>;
  /**
   * Both receipt tables are read and written through `roomEntry` and `setRoomEntry`. In a plain
   * record, Immer would copy the keys of all rooms whenever one receipt changes.
   */
  readReceiptsByRoom: RoomTable<Receipts>;
  membersByRoom: ByRoom<string[]>;
  deliveredReceiptsByRoom: RoomTable<Receipts>;
  /**
   * The rooms whose presence channels the page has joined. If there are more than `cap`, the page leaves the first
   * ones.
   */
  subscribedRooms: { ids: string[]; cap: number };
  /** Keyed by room and user: the time of the user's last typing event. */
  typingByRoom: ByRoom<ByUser<number>>;
  /**
   * Has the same keys as `typingByRoom`, but a user is missing here if their typing events had no
   * name.
   */
  typingNamesByRoom: ByRoom<ByUser<string>>;
  aiTypingByRoom: ByRoom<AiTyping>;
  aiStreamByRoom: ByRoom<AiStream>;
  connectionState: string;
}

interface InRoom {
  roomId?: Id | null;
}
interface OfUser extends InRoom {
  userId?: Id | null;
}

interface Typing extends OfUser {
  timestamp?: number;
  name?: string;
}

const initialState: TarnisRealtimeState = {
  presenceByRoom: {},
  readReceiptsByRoom: {},
  membersByRoom: {},
  deliveredReceiptsByRoom: {},
  subscribedRooms: { ids: [], cap: 5 },
  typingByRoom: {},
  typingNamesByRoom: {},
  aiTypingByRoom: {},
  aiStreamByRoom: {},
  connectionState: 'initialized',
};

/**
 * An ID of 0 is kept, because `??` passes on to `user_id` only for null or undefined. The result
 * is a string, so 5 and '5' are the same member.
 */
function presenceMemberId({ id, user_id: userId }: PresenceMember): string | undefined {
  const held = id ?? userId;
  return held === null || held === undefined ? undefined : String(held);
}

/**
 * A string must consist of digits only. An empty string is therefore not numeric, although
 * `Number('')` would give 0.
 */
const isNumeric = (value: unknown) =>
  typeof value === 'number' ? Number.isFinite(value) : typeof value === 'string' && /^\d+$/.test(value);

/**
 * Stores the last message that a user has read or received. Events may arrive out of order, so an older message is
 * ignored.
 */
function raiseReceipt(table: RoomTable<Receipts>, { roomId, userId }: OfUser, messageId?: Id | null): void {
  // Room and user IDs of 0 or '' are rejected, but 0 is accepted as a message ID.
  if (!roomId || !userId || messageId === null || messageId === undefined) return;
  const receipts = roomEntry(table, roomId);
  const held = receipts?.[userId];
  // Messages have a known order only if both IDs are numeric: with '125' held, '1000' is stored
  // and 120 is ignored. If either isn't, as with 'draft', the new ID replaces the held one. An
  // equal ID also ends here, so a repeated event changes nothing.
  if (isNumeric(held) && isNumeric(messageId) && Number(held) >= Number(messageId)) return;
  if (receipts) receipts[userId] = messageId;
  else setRoomEntry(table, roomId, { [userId]: messageId });
}

/**
 * Removes the user from both typing tables, and the room as well once nobody is left in it. The
 * sweep stops only when `typingByRoom` has no keys, so an empty room left behind would keep its
 * timer running.
 */
function stopTyping({ typingByRoom, typingNamesByRoom }: TarnisRealtimeState, roomId: string, userId: string): void {
  const typing = typingByRoom[roomId];
  if (!typing) return;
  delete typing[userId];
  delete typingNamesByRoom[roomId]?.[userId];
  if (Object.keys(typing).length > 0) return;
  delete typingByRoom[roomId];
  delete typingNamesByRoom[roomId];
}

/**
 * A reducer must give the same result for the same action, so it can't read the clock itself.
 * `withTime` puts the time into `meta` when the action is created.
 */
type Timed<Payload> = PayloadAction<Payload, string, { now: number }>;
const withTime = <Payload>(payload: Payload) => ({ payload, meta: { now: Date.now() } });

const slice = createSlice({
  name: 'tarnisRealtime',
  initialState,
  reducers: {
    presenceSnapshot(state, { payload }: PayloadAction<InRoom & { members?: PresenceMember[] }>) {
      const { roomId, members } = payload;
      // A snapshot replaces the list, so members who left unnoticed disappear. Without a list of
      // members, the room counts as empty.
      if (roomId) state.presenceByRoom[roomId] = Array.isArray(members) ? members : [];
    },
    presenceMemberAdded(state, { payload }: PayloadAction<InRoom & { member?: PresenceMember | null }>) {
      const { roomId, member } = payload;
      if (!roomId || !member) return;
      state.presenceByRoom[roomId] ??= [];
      const present = state.presenceByRoom[roomId];
      const id = presenceMemberId(member);
      // A member without an ID can't be compared with the others and is added in any case.
      if (id === undefined || !present.some((each) => presenceMemberId(each) === id)) present.push(member);
    },
    presenceMemberRemoved(state, { payload }: PayloadAction<InRoom & { member?: PresenceMember | null }>) {
      const { roomId, member } = payload;
      const present = roomId && state.presenceByRoom[roomId];
      if (!present || !member) return;
      const id = presenceMemberId(member);
      state.presenceByRoom[roomId] = present.filter((each) => presenceMemberId(each) !== id);
    },
    readReceiptUpdated(state, { payload }: PayloadAction<OfUser & { lastReadMessageId?: Id | null }>) {
      raiseReceipt(state.readReceiptsByRoom, payload, payload.lastReadMessageId);
    },
    /**
     * Stores the last message that each member of a room has read. A single action for all members renders the page
     * only once.
     */
    readReceiptsReceived(state, { payload }: PayloadAction<InRoom & { lastRead: ReadonlyArray<readonly [Id, Id]> }>) {
      const { roomId, lastRead } = payload;
      for (const [userId, messageId] of lastRead) raiseReceipt(state.readReceiptsByRoom, { roomId, userId }, messageId);
    },
    roomMembersReceived(state, { payload }: PayloadAction<InRoom & { userIds?: readonly Id[] }>) {
      const { roomId, userIds } = payload;
      if (roomId && Array.isArray(userIds)) state.membersByRoom[roomId] = userIds.map(String);
    },
    deliveryReceiptUpdated(state, { payload }: PayloadAction<OfUser & { lastDeliveredMessageId?: Id | null }>) {
      raiseReceipt(state.deliveredReceiptsByRoom, payload, payload.lastDeliveredMessageId);
    },
    trackRoomSub({ subscribedRooms }, { payload }: PayloadAction<InRoom & { cap?: number }>) {
      if (!payload.roomId) return;
      const room = String(payload.roomId);
      // A room that is joined again moves to the end: 1, 2, 1 gives ['2', '1']. The first ID is
      // thus the room that was joined longest ago.
      subscribedRooms.ids = [...subscribedRooms.ids.filter((id) => id !== room), room];
      if (typeof payload.cap === 'number') subscribedRooms.cap = payload.cap;
    },
    // Presence and Ask AI data are dropped together with the channel. Receipts, members and typing
    // entries of the room stay.
    untrackRoomSub(state, { payload }: PayloadAction<InRoom>) {
      if (!payload.roomId) return;
      const room = String(payload.roomId);
      state.subscribedRooms.ids = state.subscribedRooms.ids.filter((id) => id !== room);
      delete state.presenceByRoom[room];
      delete state.aiTypingByRoom[room];
      delete state.aiStreamByRoom[room];
    },
    aiTypingChanged: {
      reducer(state, { payload, meta }: Timed<AiTypingChange>) {
        changeAiTyping(state.aiTypingByRoom, payload, meta.now);
      },
      prepare: withTime<AiTypingChange>,
    },
    aiStreamChanged: {
      reducer(state, { payload, meta }: Timed<AiStreamChange>) {
        changeAiStream(state.aiStreamByRoom, payload, meta.now);
      },
      prepare: withTime<AiStreamChange>,
    },
    typingChanged: {
      reducer(state, { payload }: PayloadAction<Typing & { timestamp: number }>) {
        const { roomId, userId, timestamp, name } = payload;
        if (!roomId || !userId) return;
        state.typingByRoom[roomId] ??= {};
        state.typingByRoom[roomId][userId] = timestamp;
        // Without a name, the event still renews the time, and a name from an earlier event is
        // kept.
        if (!name) return;
        state.typingNamesByRoom[roomId] ??= {};
        state.typingNamesByRoom[roomId][userId] = name;
      },
      // A missing room ID stays undefined instead of becoming the string 'undefined', which the
      // reducer would accept as a room. Without a numeric timestamp, the current time is used.
      prepare({ roomId, userId, timestamp, name }: Typing) {
        return {
          payload: {
            roomId: roomId ? String(roomId) : undefined,
            userId,
            timestamp: typeof timestamp === 'number' ? timestamp : Date.now(),
            ...(name && typeof name === 'string' ? { name } : {}),
          },
        };
      },
    },
    typingCleared(state, { payload }: PayloadAction<OfUser>) {
      if (payload.roomId && payload.userId) stopTyping(state, String(payload.roomId), String(payload.userId));
    },
    typingPruned(state, { payload }: PayloadAction<{ humanCutoff: number; aiCutoff?: number; now?: number }>) {
      // Removes expired typing indicators. If the system clock was set back, also removes those whose times are now in
      // the future.
      const { humanCutoff, aiCutoff, now = Number.POSITIVE_INFINITY } = payload;
      // `Object.entries` makes a list first, so `stopTyping` may delete users and whole rooms
      // during the loops.
      for (const [room, typing] of Object.entries(state.typingByRoom)) {
        for (const [user, time] of Object.entries(typing)) {
          // An entry exactly at the cutoff is removed: at 1,004,000 the cutoff is 1,000,000, and a
          // time of 1,000,000 has expired. The negated condition also removes a time that is NaN,
          // for which each comparison is false.
          if (!(time > humanCutoff && time <= now)) stopTyping(state, room, user);
        }
      }
      if (aiCutoff === undefined) return;
      for (const [room, { ts }] of Object.entries(state.aiTypingByRoom)) {
        if (ts <= aiCutoff || ts > now) delete state.aiTypingByRoom[room];
      }
    },
    connectionStateChanged(state, { payload }: PayloadAction<string | null | undefined>) {
      // While the client tries to connect again, the connection still counts as lost.
      const isTried = payload === 'connecting' && ['unavailable', 'failed'].includes(state.connectionState);
      // After 'unavailable', a 'connecting' is not stored, so the state stays 'unavailable' until,
      // for example, 'connected' arrives. An empty or missing state is stored as 'disconnected'.
      if (!isTried) state.connectionState = payload || 'disconnected';
    },
    // Returns a whole new state instead of changing the draft. Only `cap` is carried over, so a
    // limit that was set earlier still holds.
    reset: ({ subscribedRooms: { cap } }) => ({
      ...initialState,
      subscribedRooms: { ids: [], cap },
      connectionState: 'disconnected',
    }),
  },
});

export const tarnisRealtimeReducer = slice.reducer;
export const tarnisRealtimeSliceActions = slice.actions;
