/*
 * Reads the live data of a room (presence, receipts, typing, Ask AI) from the store for views. A
 * lookup that finds nothing returns a shared empty constant, null or undefined, never a new
 * object. Typing and Ask AI entries are also checked against the clock on each call, so an expired
 * one is hidden even before the sweep deletes it.
 */
import { isWithin } from '../../../common/isWithin';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { type AiStream, type AiTyping, ASK_AI_NAME } from './askAiLive';
import { roomEntry } from './roomTable';
import type { PresenceMember, Receipts } from './tarnisRealtimeSlice';
import { AI_TYPING_WINDOW_MS, TYPING_WINDOW_MS } from './typingSweep';

type Id = string | number;
type Room = Id | null | undefined;

const SHOWN_STAGES = ['reading_attachment'];
const nobody: readonly Id[] = [];
const noReceipts: Receipts = {};

/** Returns the ID of the last message that each user has read in the room. Keyed by user ID. */
export const selectReadReceipts = ({ tarnisRealtime }: RootState, roomId: Room): Receipts =>
  roomEntry(tarnisRealtime.readReceiptsByRoom, roomId) ?? noReceipts;

/** Returns the ID of the last message in the room that has reached each user. Keyed by user ID. */
export const selectDeliveredReceipts = ({ tarnisRealtime }: RootState, roomId: Room): Receipts =>
  roomEntry(tarnisRealtime.deliveredReceiptsByRoom, roomId) ?? noReceipts;

export const selectPresentMembers = ({ tarnisRealtime }: RootState, roomId: Room): PresenceMember[] | undefined =>
  tarnisRealtime.presenceByRoom[roomId ?? ''];

/**
 * The last result of `selectTypingUserIds` for each room. It is returned again while the same people are typing, so
 * that views don't render again.
 */
const lastTyping = new Map<string, readonly Id[]>();
atSessionEnd(() => lastTyping.clear());

/**
 * Two numbers sort by value, so 9 comes before 10. If either ID is a string, both are compared as
 * text.
 */
const byId = (a: Id, b: Id) =>
  typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b));

export function selectTypingUserIds({ auth, tarnisRealtime }: RootState, roomId: Room): readonly Id[] {
  const typing = roomId ? tarnisRealtime.typingByRoom[roomId] : undefined;
  if (!typing) return nobody;
  const now = Date.now();
  // The table's keys are strings, so numeric ones are turned back into numbers. The extra
  // millisecond keeps an entry visible at an age of exactly 4000 ms and hides it at 4001 ms.
  const ids = Object.entries(typing)
    .filter(([user, time]) => user !== String(auth?.currentUserId) && isWithin(TYPING_WINDOW_MS + 1, time, now))
    .map(([user]) => (Number.isFinite(Number(user)) ? Number(user) : user))
    .sort(byId);
  if (ids.length === 0) return nobody;
  const room = String(roomId);
  const last = lastTyping.get(room);
  // Both lists are sorted, so comparing them position by position is enough.
  if (last?.length === ids.length && last.every((id, index) => id === ids[index])) return last;
  lastTyping.set(room, ids);
  return ids;
}

const fresh = <Live extends { ts: number }>(live: Live | undefined): Live | null =>
  live && isWithin(AI_TYPING_WINDOW_MS + 1, live.ts) ? live : null;

const aiTypingIn = ({ tarnisRealtime }: RootState, roomId: Room): AiTyping | null =>
  fresh(tarnisRealtime.aiTypingByRoom[roomId ?? '']);

export function selectAiTypingName(state: RootState, roomId: Room): string | null {
  const typing = aiTypingIn(state, roomId);
  return typing && (typing.name || ASK_AI_NAME);
}

/**
 * A stage that isn't in `SHOWN_STAGES` gives null, so views needn't know it.
 */
export function selectAiTypingStage(state: RootState, roomId: Room): string | null {
  const stage = aiTypingIn(state, roomId)?.stage;
  return stage && SHOWN_STAGES.includes(stage) ? stage : null;
}

/**
 * A stream without text counts as no stream, for example before its first piece has arrived.
 */
export function selectAiStream({ tarnisRealtime }: RootState, roomId: Room): AiStream | null {
  const stream = fresh(tarnisRealtime.aiStreamByRoom[roomId ?? '']);
  return stream?.text ? stream : null;
}

export const selectRealtimeUnavailable = ({ tarnisRealtime }: RootState): boolean =>
  ['unavailable', 'failed'].includes(tarnisRealtime.connectionState);
