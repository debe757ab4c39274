/*
 * Makes the two server calls of the member import: one lists the rooms to copy from, the other has
 * a list looked up. Both thunks catch failures and log them, so callers get a value instead of a
 * rejected promise. Both also check after the call whether the user is still signed in, and drop
 * the answer if not.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { toMemberImportPreview } from '../../server/chatAdapters/memberImport';
import type { MemberImportPreview } from '../../server/chatAdapters/records';
import { eachOf, isPayload, numberOrNull, textOrEmpty } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';

/** A room whose members can be copied. */
export interface ImportSource {
  id: number;
  kind: 'group' | 'channel';
  title: string;
  /** Number of members, not counting the user. */
  others: number;
}

export interface ImportSources {
  rooms: ImportSource[];
  truncated: boolean;
}

function toSource(room: unknown): ImportSource | null {
  if (!isPayload(room)) return null;
  const id = Number(room.id);
  // Written as a negation so that NaN, from a missing or malformed ID, is refused too. `id <= 0`
  // would let it through.
  if (!(id > 0)) return null;
  // Anything but "group" counts as a channel, including an absent kind.
  const kind = room.kind === 'group' ? 'group' : 'channel';
  return { id, kind, title: textOrEmpty(room.title), others: numberOrNull(room.others) ?? 0 };
}

/** Loads the rooms whose members can be copied. Null after an error. */
export const loadImportSources =
  (roomId: number | null): AppThunk<Promise<ImportSources | null>> =>
  async (_dispatch, getState) => {
    // Must be created before the request, so that the check after it concerns the session that
    // sent it.
    const stillSignedIn = whileSignedIn(getState);
    try {
      const response = await chatService.listMemberImportSources(getState().auth.sessionId, { roomId });
      if (!stillSignedIn() || !response) return null;
      return { rooms: eachOf(response.rooms, toSource), truncated: response.truncated === true };
    } catch (failure) {
      log.warn('[channels/member-import-sources]', describeFailure(failure));
      return null;
    }
  };

export interface ImportRequest {
  /** The text of a list. Set either this or `fromRoomId`, which copies another room's members. */
  content?: string;
  fromRoomId?: number;
  roomId: number | null;
}

/**
 * Both fields are null if the user signed out in the meantime, which is neither a result nor an
 * error to show.
 */
interface ReadList {
  review: MemberImportPreview | null;
  error: string | null;
}

/** Sends a list to the server, which looks up all people in it. */
export const readMemberListAsync =
  (request: ImportRequest): AppThunk<Promise<ReadList>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const failed = translator.__('chat_import_failed');
    try {
      const response = await chatService.readMemberList(getState().auth.sessionId, request);
      if (!stillSignedIn()) return { review: null, error: null };
      const review = toMemberImportPreview(response);
      // An answer that can't be converted gives a null review and counts as a failure, even though
      // the request succeeded.
      return { review, error: review ? null : failed };
    } catch (failure) {
      log.warn('[channels/member-import]', describeFailure(failure));
      // Prefers the server's own message and uses the general one if there is none.
      return { review: null, error: stillSignedIn() ? (toServerRefusal(failure).message ?? failed) : null };
    }
  };
