/*
 * Turns each operation on the drive into one HTTP request and returns the checked response, often
 * only the record inside its envelope. A function takes its path from `driveV1`, adds query
 * parameters with `withQuery` where needed, and passes a schema to one of three senders.
 * `driveRequest` sends once, `driveChange` repeats a change whose response was lost, and
 * `driveDeletion` also accepts that a retry finds nothing left to delete. Choosing the sender is
 * therefore the main decision when adding a function: a change that does harm when made twice must
 * not go through `driveChange`. The module itself keeps no state between calls.
 */
import { z } from 'zod';
import {
  type DriveRole,
  driveConfigSchema,
  driveExternalLinkSchema,
  driveIdSchema,
  driveItemPageSchema,
  driveItemSchema,
  driveMembershipSchema,
  drivePaginationSchema,
  drivePersonSchema,
  drivePreviewSchema,
  driveRoomAccessSchema,
  driveSchema,
  driveVersionSchema,
  driveZipDownloadSchema,
} from '../../server/apiSchemas/drive';
import {
  listOf,
  mainListOf,
  nullishText,
  number,
  numberOrText,
  optionalNumber,
  text,
  textList,
} from '../../server/apiSchemas/schemaParts';
import type { Token } from '../../server/chatService/serviceAnswers';
import { driveV1 } from '../../server/endpoints/driveV1';
import type { DriveLocation } from '../state/driveState';
import { driveChange, driveDeletion, driveRequest, toDriveApiError, withQuery } from './driveRequest';

/**
 * Sent with the lists of drives and items only. Versions, memberships and links send just the page
 * number, so the server decides the size of their pages.
 */
const PER_PAGE = 100;

const driveResponse = z.object({ drive: driveSchema });
const drivesResponse = z.object({ drives: listOf(driveSchema), pagination: drivePaginationSchema });
const itemResponse = z.object({ item: driveItemSchema });
/**
 * The default lets callers loop over `warnings` without a check, even if the server leaves the
 * field out.
 */
const moveResponse = z.object({ item: driveItemSchema, warnings: textList.default([]) });
const downloadUrlResponse = z.object({ url: text, expires_in: optionalNumber });
const versionsResponse = z.object({ versions: mainListOf(driveVersionSchema), pagination: drivePaginationSchema });
const restoredVersionResponse = z.object({ item: driveItemSchema, restored_to: number });
/**
 * `inherited_memberships` stays undefined when the server leaves it out, while
 * `inherited_audiences` becomes an empty list. Callers have to handle the first case themselves.
 */
const membershipsResponse = z.object({
  memberships: mainListOf(driveMembershipSchema),
  inherited_memberships: listOf(driveMembershipSchema).optional(),
  inherited_audiences: textList.default([]),
  pagination: drivePaginationSchema,
});
const membershipResponse = z.object({ membership: driveMembershipSchema });
const peopleResponse = z.object({ people: listOf(drivePersonSchema) });
const linksResponse = z.object({
  external_links: mainListOf(driveExternalLinkSchema),
  pagination: drivePaginationSchema,
});
const linkResponse = z.object({ external_link: driveExternalLinkSchema });
/**
 * `refused` can be missing, and a request that succeeds as a whole may still list rooms there,
 * each with a reason.
 */
const sentToChatResponse = z.object({
  sent: z.array(z.object({ room_id: numberOrText })),
  refused: z.array(z.object({ room_id: numberOrText, reason: text })).optional(),
});
/**
 * An unknown `status` makes the whole response invalid, so a new server status has to be added
 * here first. `result` may be missing, null or without `drive_item_id`, so check it before use.
 * Its other fields are kept because the object is loose.
 */
const uploadSessionResponse = z.object({
  upload_session: z.object({
    token: text,
    status: z.enum(['open', 'composing', 'completed', 'failed', 'expired']),
    error: nullishText,
    result: z.looseObject({ drive_item_id: driveIdSchema }).partial().nullish(),
  }),
});
export type DriveUploadSession = z.infer<typeof uploadSessionResponse>['upload_session'];
const zipResponse = z.object({ download: driveZipDownloadSchema });
const zipsResponse = z.object({ downloads: listOf(driveZipDownloadSchema) });

/* The exported functions below take the session token as their first argument, and reject with a `DriveApiError`. */

export const getDriveConfig = async (token: Token) =>
  (await driveRequest(token, driveV1.config, driveConfigSchema)).drive;

export const listDrives = (token: Token, page = 1) =>
  driveRequest(token, withQuery(driveV1.drives, { page, per_page: PER_PAGE }), drivesResponse);

export const getMyDrive = async (token: Token) => (await driveRequest(token, driveV1.myDrive, driveResponse)).drive;

export const getDrive = async (token: Token, driveId: string) =>
  (await driveRequest(token, driveV1.drive(driveId), driveResponse)).drive;

export const getDriveItem = async (token: Token, driveId: string, itemId: string) =>
  (await driveRequest(token, driveV1.item(driveId, itemId), itemResponse)).item;

/**
 * The shared, recent and search lists have their own endpoints, and their kinds double as keys of
 * `driveV1`. Any other kind, including `trash`, reads the items of one drive and so needs a real
 * `driveId`.
 */
function listingPath({ kind, driveId }: DriveLocation): string {
  if (kind === 'shared' || kind === 'recent' || kind === 'search') return driveV1[kind];
  return driveV1.items(driveId);
}

export function listDriveItems(token: Token, location: DriveLocation, page = 1) {
  const { kind, parentId, query, mode } = location;
  // `withQuery` drops null and empty values, so one set of parameters serves every kind. For
  // example, the root of drive 3 with an empty query yields `page=1&per_page=100` plus the mode,
  // without `parent_id`, `trashed` or `q`.
  const path = withQuery(listingPath(location), {
    // A search includes everything that the user can access, not only the current folder.
    parent_id: kind === 'search' ? null : parentId,
    page,
    per_page: PER_PAGE,
    trashed: kind === 'trash' ? 1 : null,
    q: query,
    mode,
  });
  return driveRequest(token, path, driveItemPageSchema);
}

/**
 * Sent only once, unlike a rename. After a lost response the folder may exist although the call
 * rejects. A null `parentId` is sent in the body as it is.
 */
export const createDriveFolder = async (token: Token, driveId: string, parentId: string | null, name: string) => {
  const folder = { kind: 'folder', name, parent_id: parentId };
  return (await driveRequest(token, driveV1.items(driveId), itemResponse, 'post', folder)).item;
};

/**
 * Setting the same name twice leaves the same result, so the request can be repeated.
 */
export const renameDriveItem = async (token: Token, driveId: string, itemId: string, name: string) =>
  (await driveChange(token, driveV1.item(driveId, itemId), itemResponse, 'patch', { name })).item;

export const trashDriveItem = (token: Token, driveId: string, itemId: string) =>
  driveDeletion(token, driveV1.item(driveId, itemId));

export const restoreDriveItem = async (token: Token, driveId: string, itemId: string) =>
  (await driveChange(token, driveV1.action(driveId, itemId, 'restore'), itemResponse, 'post')).item;

/** Moves or copies an item. The response may contain warnings for the user. */
export const moveDriveItem = (
  token: Token,
  driveId: string,
  itemId: string,
  destinationDriveId: string,
  destinationParentId: string | null,
  copy = false,
) => {
  // Repeating a copy request could create a second copy, so it is not repeated when the response is lost.
  const request = copy ? driveRequest : driveChange;
  // Both actions share the body and the response schema; only the last part of the path and the
  // sender differ. A null parent is sent explicitly.
  return request(token, driveV1.action(driveId, itemId, copy ? 'copy' : 'move'), moveResponse, 'post', {
    destination_drive_id: destinationDriveId,
    destination_parent_id: destinationParentId,
  });
};

export const getDrivePreview = async (token: Token, driveId: string, itemId: string) =>
  (await driveRequest(token, driveV1.action(driveId, itemId, 'preview'), drivePreviewSchema)).preview;

export const getDriveDownloadUrl = (token: Token, driveId: string, itemId: string) =>
  driveRequest(token, driveV1.action(driveId, itemId, 'download'), downloadUrlResponse);

export const listDriveVersions = (token: Token, driveId: string, itemId: string, page = 1) =>
  driveRequest(token, withQuery(driveV1.versions(driveId, itemId), { page }), versionsResponse);

/**
 * The check requires `restored_to` to be a number, but only the item is returned to the caller.
 */
export const restoreDriveVersion = async (token: Token, driveId: string, itemId: string, versionId: string) =>
  (await driveRequest(token, driveV1.restoreVersion(driveId, itemId, versionId), restoredVersionResponse, 'post')).item;

export const listDriveMemberships = (token: Token, driveId: string, itemId: string, page = 1) =>
  driveRequest(token, withQuery(driveV1.memberships(driveId, itemId), { page }), membershipsResponse);

/**
 * `principal_type` is fixed, so `principalId` must be the id of a user.
 */
export const addDriveMembership = (
  token: Token,
  driveId: string,
  itemId: string,
  principalId: string,
  role: DriveRole,
) =>
  driveChange(token, driveV1.memberships(driveId, itemId), membershipResponse, 'post', {
    principal_type: 'User',
    principal_id: principalId,
    role,
  });

export const removeDriveMembership = (token: Token, driveId: string, itemId: string, membershipId: string) =>
  driveDeletion(token, driveV1.membership(driveId, itemId, membershipId));

/**
 * An empty query is dropped, leaving a path that ends in a question mark. `send` then appends
 * `&via=desktop`, and the request goes out without `q`.
 */
export const searchDrivePeople = async (token: Token, query: string) =>
  (await driveRequest(token, withQuery(driveV1.people, { q: query }), peopleResponse)).people;

export const listDriveLinks = (token: Token, driveId: string, itemId: string, page = 1) =>
  driveRequest(token, withQuery(driveV1.links(driveId, itemId), { page }), linksResponse);

export interface DriveLinkOptions {
  /** An ISO time. */
  expires_at: string;
  password?: string;
  download_limit?: number;
}

export const createDriveLink = async (token: Token, driveId: string, itemId: string, options: DriveLinkOptions) => {
  // Links are created with the `viewer` role, and `DriveLinkOptions` has no field to choose
  // another. The options sit inside `external_link`, not at the top level of the body.
  const link = { external_link: { role: 'viewer', ...options } };
  return (await driveRequest(token, driveV1.links(driveId, itemId), linkResponse, 'post', link)).external_link;
};

export const revokeDriveLink = (token: Token, driveId: string, itemId: string, linkId: string) =>
  driveDeletion(token, driveV1.link(driveId, itemId, linkId));

/** Returns how many members of each room can't open the item. */
export const getDriveChatReach = async (token: Token, driveId: string, itemId: string, roomIds: string[]) => {
  // This is a POST because the room ids travel in the body. It still uses `driveRequest`, so a
  // lost response rejects instead of being repeated.
  const path = driveV1.action(driveId, itemId, 'chat_reach');
  return (await driveRequest(token, path, driveRoomAccessSchema, 'post', { room_ids: roomIds })).rooms;
};

/**
 * The body is built once, so automatic repeats carry the same `request_id`. A caller that retries
 * by itself should pass the same `requestId` again.
 */
export const sendDriveItemToChat = (
  token: Token,
  driveId: string,
  itemId: string,
  roomIds: string[],
  note: string,
  grantAccess: boolean,
  requestId: string,
) =>
  driveChange(token, driveV1.action(driveId, itemId, 'send_to_chat'), sentToChatResponse, 'post', {
    room_ids: roomIds,
    note,
    grant_access: grantAccess,
    request_id: requestId,
  });

/**
 * Reads the current state of a session by its token, such as the one `saveAttachmentToDrive`
 * returns. A `failed` or `expired` session is a normal return value here and doesn't reject.
 */
export const getUploadSession = async (token: Token, uploadToken: string) =>
  (await driveRequest(token, driveV1.session(uploadToken), uploadSessionResponse)).upload_session;

/** Lets the server copy a chat attachment to the drive. A retry with the same `requestId` creates no second copy. */
export const saveAttachmentToDrive = async (
  token: Token,
  messageId: string,
  attachmentId: string,
  driveId: string,
  parentId: string | null,
  requestId: string,
) => {
  const copy = {
    message_id: messageId,
    attachment_id: attachmentId,
    drive_id: driveId,
    parent_id: parentId,
    request_id: requestId,
  };
  // The returned session need not be `completed` yet, so check `status` before relying on
  // `result`.
  return (await driveChange(token, driveV1.saveAttachment, uploadSessionResponse, 'post', copy)).upload_session;
};

/**
 * Each item names its own drive, so one download can span several drives. The request isn't
 * repeated after a lost response.
 */
export const startDriveZip = async (token: Token, items: Array<{ drive_id: string; item_id: string }>) =>
  (await driveRequest(token, driveV1.downloads, zipResponse, 'post', { items })).download;

export const getDriveZip = async (token: Token, zipId: string) =>
  (await driveRequest(token, driveV1.download(zipId), zipResponse)).download;

export const listDriveZips = async (token: Token) =>
  (await driveRequest(token, driveV1.downloads, zipsResponse)).downloads;

/**
 * Uses the same path as `getDriveZip`, but resolves with the plain `DriveOk` answer, which may be
 * an empty object.
 */
export const deleteDriveZip = (token: Token, zipId: string) => driveDeletion(token, driveV1.download(zipId));

/**
 * Groups the functions so that callers can receive them as one object. `toDriveApiError` is
 * included for code that handles their failures. A new function has to be added here as well to be
 * reachable this way.
 */
export const driveService = {
  getDriveConfig,
  listDrives,
  getMyDrive,
  getDrive,
  getDriveItem,
  listDriveItems,
  createDriveFolder,
  renameDriveItem,
  trashDriveItem,
  restoreDriveItem,
  moveDriveItem,
  getDrivePreview,
  getDriveDownloadUrl,
  listDriveVersions,
  restoreDriveVersion,
  listDriveMemberships,
  addDriveMembership,
  removeDriveMembership,
  searchDrivePeople,
  listDriveLinks,
  createDriveLink,
  revokeDriveLink,
  getDriveChatReach,
  sendDriveItemToChat,
  getUploadSession,
  saveAttachmentToDrive,
  startDriveZip,
  getDriveZip,
  listDriveZips,
  deleteDriveZip,
  toDriveApiError,
};
