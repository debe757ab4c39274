/*
 * Turns a notification request and the user's sound preferences into one flat record with
 * upper-case keys. Texts are decoded from HTML entities, and many missing values become empty
 * strings or fixed defaults, while some keys are left out when they have no value. The order of
 * the spreads matters: the fields for a group come after the general ones, so they replace the
 * title, text and photo there.
 */
import { appendRequestToken } from '../foundation/addresses';
import { getEditionKey } from '../foundation/identity/appIdentity';
import { isTenantUrl } from '../foundation/isTenantUrl';
import { desanitize } from '../foundation/messageText/htmlEntities';
import { presenceColor } from '../foundation/presence';
import { AppNav } from '../foundation/session/AppNav';
import { fillTemplate } from '../foundation/text/fillTemplate';
import type { LocalPref } from '../preferences/localPref';
import { type NotificationRequest, quoteOf } from './notificationRecords';

const decode = (text: string | undefined) => desanitize(text ?? '');

/**
 * The session ID is passed on only for addresses on the tenant's domain. Other addresses are
 * returned unchanged, so a picture on another host gets no token.
 */
function photoAddressOf(address: string | undefined, sessionId: string | undefined): string {
  if (!address) return '';
  return isTenantUrl(address, AppNav.Get().Domain) ? appendRequestToken(address, true, sessionId) : address;
}

function companionSoundOf(request: NotificationRequest, preferences: Partial<LocalPref>): string {
  const { chatNotifSound, feedNotifSound, impNotifSound } = preferences;
  const byType: Record<string, string | undefined> = {
    CHAT: chatNotifSound,
    FEED: feedNotifSound,
    ALERT: feedNotifSound,
  };
  // The request's own sound comes first, then the sound for important messages, then the one for
  // the type. A type without an entry, such as PRESENCE, ends as "NONE".
  const sound = request.soundType || (request.isImportantMsg ? impNotifSound : byType[request.type ?? '']);
  return (sound || 'none').toUpperCase();
}

/**
 * Returns the texts of a notification about a message in a group. The title is the sender, and the name of the group
 * has its own line.
 */
function groupFields(request: NotificationRequest) {
  // In a group request, the title holds the name of the room, so it moves to GROUPNAME and the
  // sender takes its place.
  return {
    TITLE: decode(request.userName),
    NOTIFICATIONTEXT: decode(request.onlybody),
    PHOTO: photoAddressOf(request.userPhoto, request.sessionId),
    GROUPNAME: fillTemplate('chat_toast_in_room', { room: decode(request.title) }),
  };
}

/** Returns the data of a notification for Windows, where by default a separate program shows the notifications. */
export function companionPayloadOf(request: NotificationRequest, preferences: Partial<LocalPref>) {
  const quote = quoteOf(request);
  const presence = request.type === 'PRESENCE' ? presenceColor(request.status ?? '') : undefined;
  // ISREADRECEIPTMSG is also true when markAsRead is exactly false; an undefined markAsRead
  // doesn't count.
  return {
    TYPE: request.type ?? '',
    ID: request.id ?? '',
    ISGROUP: request.isGroup ?? false,
    TITLE: decode(request.title),
    NOTIFICATIONTEXT: decode(request.body),
    PHOTO: photoAddressOf(request.photo, request.sessionId),
    MLINK: request.mlink ?? '',
    ALERTPHOTO: request.alertphoto ?? '',
    CONVERSATIONID: request.teamId ?? '',
    CREATEDAT: request.createdAt ?? '',
    ISIMPORTANTMSG: request.isImportantMsg ?? false,
    ISREADRECEIPTMSG: request.isReadReceiptMsg === true || request.markAsRead === false,
    BRANDING: getEditionKey(),
    ISVIDEOSCREENSHARE: request.isVideoScreenshare ?? false,
    AUTOCLOSETOASTER: preferences.autoCloseToaster,
    APPTYPE: 'UNIVERSAL',
    USERID: '',
    MENTIONTAGS: request.mentionTags ?? '',
    SELFMENTION: request.selfMention ?? '',
    SELFMENTIONBGCOLOR: request.selfMentionBgColor ?? '',
    ENABLEREPLY: request.enableReply ?? true,
    ...(request.openServerMessageId ? { OPENSERVERMESSAGEID: request.openServerMessageId } : {}),
    ...(quote ? { METADATA: JSON.stringify(quote) } : {}),
    SOUNDTYPE: companionSoundOf(request, preferences),
    ...(presence ? { PRESENCETYPE: presence } : {}),
    ...(request.isGroup ? groupFields(request) : {}),
    APPEARANCE: matchMedia('(prefers-color-scheme: dark)').matches ? 'DARK' : 'LIGHT',
  };
}
