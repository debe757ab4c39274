/*
 * Manages who can open a recording, through shares for people and through share links. It also
 * sends recordings to a chat and saves the user's recorder preferences. The share functions go
 * through `askShares`, so after a change the caller can replace its whole list. The link functions
 * differ: `createShareLink` returns just the new link and `revokeShareLink` returns nothing, so
 * the caller must adjust its list or call `listShareLinks` again. Failures reject with a
 * `RecorderApiError`.
 */
import { z } from 'zod';
import {
  recorderPreferencesResponseSchema,
  recordingSharesSchema,
  sendToChatResponseSchema,
  shareLinkSchema,
  shareLinksSchema,
} from '../../server/apiSchemas/recorder';
import type { Id } from '../../server/endpoints/pathParts';
import { recorderV1 } from '../../server/endpoints/recorderV1';
import type { Method } from '../../server/sendRequest';
import type { RecordingShare, RecordingVisibility, ShareLink, SharePermission } from './recorderRecords';
import { requestRecorderData, sendRecorderCommand, type Token } from './recorderRequest';

const newShareLinkSchema = z.looseObject({ share_link: shareLinkSchema });

/** Loads or changes the list of people with whom a recording is shared. Always returns the complete new list. */
async function askShares(
  operation: string,
  token: Token,
  method: Method,
  path: string,
  request?: { body: object; key?: true },
): Promise<RecordingShare[]> {
  return (await requestRecorderData(operation, recordingSharesSchema, token, method, path, request)).shares;
}

export const listShares = (token: Token, id: Id) => askShares('listShares', token, 'GET', recorderV1.shares(id));

/**
 * The key marks repetitions of one request. A new key is created on each call, so calling this
 * twice makes two separate requests.
 */
export const addShare = (token: Token, id: Id, userId: Id, permission: SharePermission) =>
  askShares('addShare', token, 'POST', recorderV1.shares(id), { body: { user_id: userId, permission }, key: true });

/**
 * `shareId` is the `id` of an entry in the list of shares, not the `user_id` of the person.
 */
export const updateShare = (token: Token, id: Id, shareId: Id, permission: SharePermission) =>
  askShares('updateShare', token, 'PATCH', recorderV1.share(id, shareId), { body: { permission } });

export const removeShare = (token: Token, id: Id, shareId: Id) =>
  askShares('removeShare', token, 'DELETE', recorderV1.share(id, shareId));

export async function listShareLinks(token: Token, id: Id) {
  const response = await requestRecorderData(
    'listShareLinks',
    shareLinksSchema,
    token,
    'GET',
    recorderV1.shareLinks(id),
  );
  // Public links count as enabled unless the server says false, so a missing flag gives true.
  return { shareLinks: response.share_links, publicLinksEnabled: response.public_links_enabled !== false };
}

export interface NewShareLink {
  label?: string;
  /** Time in the ISO 8601 format. */
  expiresAt?: string;
  password?: string;
  maxViews?: number;
  requireEmail?: boolean;
  allowDownload?: boolean;
}

export async function createShareLink(token: Token, id: Id, link: NewShareLink = {}): Promise<ShareLink> {
  // Empty texts and a `maxViews` of 0 become undefined, so 0 means that no limit was given, not
  // that nobody may open the link. The two flags go through unchanged, because false is a choice
  // of its own.
  const body = {
    label: link.label || undefined,
    expires_at: link.expiresAt || undefined,
    password: link.password || undefined,
    max_views: link.maxViews || undefined,
    require_email: link.requireEmail,
    allow_download: link.allowDownload,
  };
  const request = { body, key: true } as const;
  const path = recorderV1.shareLinks(id);
  return (await requestRecorderData('createShareLink', newShareLinkSchema, token, 'POST', path, request)).share_link;
}

export const revokeShareLink = (token: Token, id: Id, linkId: Id): Promise<void> =>
  sendRecorderCommand('revokeShareLink', token, 'DELETE', recorderV1.shareLink(id, linkId));

interface RecordingDestination {
  roomId: Id;
  note?: string;
  link?: 'company' | 'anyone';
  clientUuid?: string;
  parentMessageId?: number;
  inThread?: boolean;
  alsoSendToChannel?: boolean;
}

export function sendToChat(token: Token, id: Id, destination: RecordingDestination) {
  // Without a `link`, 'company' is sent, the narrower of the two choices. A link for everyone must
  // be requested explicitly.
  const body = {
    room_id: destination.roomId,
    note: destination.note || undefined,
    link: destination.link ?? 'company',
    client_uuid: destination.clientUuid,
    parent_message_id: destination.parentMessageId,
    in_thread: destination.inThread,
    also_send_to_channel: destination.alsoSendToChannel,
  };
  // `clientUuid` serves twice, in the body and as the idempotency key. Sending again with the same
  // UUID therefore repeats the same request, while without a UUID each call gets a new key.
  const path = recorderV1.sendToChat(id);
  return requestRecorderData('sendToChat', sendToChatResponseSchema, token, 'POST', path, {
    body,
    key: destination.clientUuid ?? true,
  });
}

export interface PreferenceChanges {
  defaultVisibility?: RecordingVisibility;
  defaultTranscribe?: boolean;
  notifyFirstView?: boolean;
}

export async function updatePreferences(token: Token, changes: PreferenceChanges) {
  // Undefined stands for a preference that the caller doesn't change. To turn one off, pass false.
  const body = {
    default_visibility: changes.defaultVisibility,
    default_transcribe: changes.defaultTranscribe,
    notify_first_view: changes.notifyFirstView,
  };
  const path = recorderV1.preferences;
  const request = { body };
  return (
    await requestRecorderData('updatePreferences', recorderPreferencesResponseSchema, token, 'PATCH', path, request)
  ).preferences;
}
