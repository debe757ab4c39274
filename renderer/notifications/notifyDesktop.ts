/*
 * Turns a notice from the app into a full request for `showNotification`, and separately answers
 * whether a message is addressed to the user. The first path runs synchronously and hands the
 * request over without waiting for it to be shown. The second asks the server for a short list of
 * mentions or threads and looks for one ID in it. Both read the session from the store when they
 * start.
 */
import { cutText } from '../../common/cutText';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { listMentions, listThreads } from '../server/chatService/threads';
import { focusRoomFromIpc } from './focusRoomFromIpc';
import { accountKeyOfState } from './notificationState';
import { showNotification } from './showNotification';

const LONGEST_BODY = 120;
const ASKED_ENTRIES = 20;

type Id = string | number;

/**
 * Left out, `playSound`, `enableReply` and `markAsRead` count as true, and the `is…` flags as
 * false. In the request, `peerId` becomes `id` and `roomId` becomes `teamId`.
 */
interface DesktopNotice {
  title?: string;
  subtitle?: string;
  body?: string | null;
  senderName?: string;
  bodyOnly?: string;
  icon?: string | null;
  roomId?: Id | null;
  createdAt?: Id | null;
  messageId?: string | null;
  peerId?: Id | null;
  serverMessageId?: Id | null;
  openServerMessageId?: Id | null;
  playSound?: boolean;
  enableReply?: boolean;
  markAsRead?: boolean;
  isGroup?: boolean;
  isImportantMsg?: boolean;
  isReadReceiptMsg?: boolean;
  onClick?: () => void;
  closeAfterMs?: number;
}

/**
 * Tests for null and undefined instead of truthiness, so that the ID 0 becomes '0' and isn't
 * dropped.
 */
const textOf = (value: Id | null | undefined) => (value === null || value === undefined ? undefined : String(value));

function shorten(body: string): string {
  // A body of exactly 120 characters stays whole. For 121, `cutText` gets the limit 119, which
  // leaves one place for the ellipsis.
  return body.length > LONGEST_BODY ? `${cutText(body, LONGEST_BODY - 1).trimEnd()}…` : body;
}

/** Shows a notification in the desktop app. Does nothing in a browser tab. */
export const notifyDesktop =
  (notice: DesktopNotice): AppThunk =>
  (dispatch, getState) => {
    if (!isDesktopBuild) return;
    const { playSound = true, icon, roomId, messageId } = notice;
    // An empty string counts as no picture, too.
    const photo = icon || undefined;
    showNotification({
      sessionId: getState().auth.sessionId || undefined,
      type: 'CHAT',
      title: notice.title ?? '',
      body: shorten(notice.body ?? ''),
      photo,
      id: textOf(notice.peerId) ?? '',
      isGroup: notice.isGroup ?? false,
      teamId: textOf(notice.roomId),
      createdAt: textOf(notice.createdAt),
      messageId: notice.messageId ?? undefined,
      isImportantMsg: notice.isImportantMsg ?? false,
      isReadReceiptMsg: notice.isReadReceiptMsg ?? false,
      serverMessageId: textOf(notice.serverMessageId),
      soundType: playSound ? null : 'none',
      silent: !playSound,
      userName: notice.senderName || undefined,
      onlybody: notice.bodyOnly || undefined,
      userPhoto: photo,
      subtitle: notice.subtitle || undefined,
      openServerMessageId: textOf(notice.openServerMessageId),
      markAsRead: notice.markAsRead !== false,
      callback: notice.onClick ?? (() => dispatch(focusRoomFromIpc({ roomId, messageId }))),
      enableReply: notice.enableReply ?? true,
      closeAfterMs: notice.closeAfterMs,
    });
  };

/**
 * `messageId` is read only for 'mention' and `rootId` only for 'thread'.
 */
interface Question {
  ask: 'mention' | 'thread';
  roomId: Id;
  messageId?: Id | null;
  rootId?: Id | null;
}

/**
 * Asks the server whether a message mentions the user or belongs to a thread that they follow. Returns false after an
 * error.
 */
export const confirmAddressedToMe =
  ({ ask, roomId, messageId, rootId }: Question): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    const token = getState().auth.sessionId;
    const account = accountKeyOfState(getState());
    // Null becomes 0 and undefined becomes NaN, so a missing ID ends here without a request to the
    // server.
    const wanted = Number(ask === 'mention' ? messageId : rootId);
    if (!wanted) return false;
    try {
      const found =
        ask === 'mention'
          ? (await listMentions(token, { roomId, limit: ASKED_ENTRIES }))?.mentions?.map((entry) => entry.message_id)
          : (await listThreads(token, { limit: ASKED_ENTRIES }))?.threads?.map(
              ({ root, root_id }) => root?.id ?? root_id,
            );
      // The user may have switched accounts during the request, and the answer would then belong
      // to someone else. IDs are compared as numbers, so '42' matches 42. A missing list gives
      // false.
      return accountKeyOfState(getState()) === account && Boolean(found?.some((id) => Number(id) === wanted));
    } catch (failure) {
      log.info('[tarnisRealtime notify confirmAddressedToMe] not asked: ', (failure as Error)?.message);
      return false;
    }
  };
