/**
 * Builds the server paths for Drive items and upload sessions, encoding each inserted value so
 * that a slash in it can't add a segment.
 */
const encode = encodeURIComponent;

export const driveItemPath = (driveId: string, itemId: string): string =>
  `/api/v1/drive/drives/${encode(driveId)}/items/${encode(itemId)}`;
export const driveItemActionPath = (driveId: string, itemId: string, action: string): string =>
  `${driveItemPath(driveId, itemId)}/${encode(action)}`;

export const uploadSessionsPath = '/api/v1/uploads/sessions';
export const uploadSessionPath = (token: string): string => `${uploadSessionsPath}/${encode(token)}`;
