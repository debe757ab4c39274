/*
 * Builds the texts for a list of deleted rooms: who deleted a room, what it was called, and
 * whether it can still be restored. `restoreStatus` makes the main decision, and the order of its
 * checks matters. The other functions pick a translation key from a few fields and fall back to a
 * more general text when a name or count is missing.
 */
import { DAY_MS } from '../../../common/durations';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { DeletedRoomRow, RoomKind } from '../../server/chatAdapters/records';
import { countLabel } from './countLabel';

const DEFAULT_WINDOW_DAYS = 30;

/**
 * Rounds down, so 7.9 gives 7. Zero, negative numbers and numbers in strings give the default.
 */
export const restoreWindowDays = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? Math.floor(value) : DEFAULT_WINDOW_DAYS;

export function deletedByLabel(
  { deletedBy }: Pick<DeletedRoomRow, 'deletedBy'>,
  userId: number | string,
): string | null {
  if (!deletedBy) return null;
  if (String(deletedBy.id) === String(userId)) return translator.__('chat_deleted_by_you');
  return deletedBy.name ? fillTemplate('chat_deleted_by', { name: deletedBy.name }) : null;
}

/**
 * 'lapsed' covers each room that can't be restored, even if its time limit hasn't passed. The hint
 * is null in that case.
 */
interface RestoreStatus {
  kind: 'lapsed' | 'hold' | 'any-day' | 'days' | 'none';
  text: string;
  hint: string | null;
}

interface RestoreTerms {
  now?: number;
  windowDays?: number;
  /** True when the list has the deleted rooms of the whole company. Null until the server has responded. */
  admin?: boolean | null;
}

export function restoreStatus(
  { restorableUntil, canRestore, legalHold }: Pick<DeletedRoomRow, 'restorableUntil' | 'canRestore' | 'legalHold'>,
  { now = Date.now(), windowDays = DEFAULT_WINDOW_DAYS, admin = null }: RestoreTerms = {},
): RestoreStatus {
  const hasLapsed = restorableUntil !== null && restorableUntil <= now;
  const hint = (key: string) => (hasLapsed ? fillTemplate(key, { days: windowDays }) : null);
  // A `canRestore` of true or false wins over the deadline. The deadline decides only when the
  // field is null or undefined.
  if (!(canRestore ?? !hasLapsed)) {
    return { kind: 'lapsed', text: translator.__('chat_cant_be_restored'), hint: hint('chat_cant_be_restored_hint') };
  }
  // Only an explicit false hides the hold. While `admin` is null, the hold is shown.
  if (legalHold && admin !== false) return { kind: 'hold', text: translator.__('chat_on_legal_hold'), hint: null };
  if (hasLapsed) {
    return { kind: 'any-day', text: translator.__('chat_any_day_now'), hint: hint('chat_any_day_now_hint') };
  }
  if (restorableUntil === null) return { kind: 'none', text: '', hint: null };
  // A started day counts in full, so 1.5 days give 2. The window is the upper limit: a deadline 90
  // days away shows 30 with the default. A window of 0 is raised to 1, so the text never says that
  // 0 days are left.
  const days = Math.min(Math.ceil((restorableUntil - now) / DAY_MS), Math.max(windowDays, 1));
  return { kind: 'days', text: countLabel(days, 'chat_one_day_left', 'chat_days_left'), hint: null };
}

export function untitledRoomLabel(kind: RoomKind): string {
  if (kind === 'channel') return translator.__('chat_untitled_channel');
  return translator.__(kind === 'direct' ? 'chat_direct_message' : 'chat_untitled_group');
}

type NamedRoom = Pick<DeletedRoomRow, 'displayName' | 'name' | 'kind' | 'participants' | 'memberCount'>;

export function deletedRoomName({ displayName, name, kind, participants, memberCount }: NamedRoom): string {
  if (displayName || name) return displayName || name;
  if (participants.length === 0) return untitledRoomLabel(kind);
  if (kind === 'direct') return participants.join(' & ');
  const people = participants.join(', ');
  // Two names and a member count of 5 give 3 others. An unknown count gives a negative number, so
  // only the names are shown.
  const others = (memberCount ?? 0) - participants.length;
  return others > 0 ? fillTemplate('chat_people_and_more', { people, count: others }) : people;
}

export function deletedIntroText(admin: boolean | null | undefined, days: number): string {
  // Null selects a neutral text, because it isn't known yet whose rooms the list has.
  const ending = admin == null ? '' : admin ? '_admin' : '_own';
  return fillTemplate(`chat_recently_deleted_intro${ending}`, { days });
}

export const deletedEmptyText = (admin: boolean | null | undefined, days: number): string =>
  fillTemplate(admin ? 'chat_recently_deleted_empty_admin' : 'chat_recently_deleted_empty_own', { days });
