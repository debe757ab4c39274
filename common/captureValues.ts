import type { SendTarget, ShareScope, UploadFailureReason } from './captureRecords';

/** Error message when the user cancels the selection of an area. */
export const AREA_CAPTURE_CANCELLED = 'Area capture cancelled';

export const SHARE_SCOPES: readonly ShareScope[] = ['company', 'private', 'public', 'with-image'];
export const UPLOAD_FAILURE_REASONS: readonly UploadFailureReason[] = [
  'network',
  'format',
  'size',
  'server',
  'auth',
  'timeout',
  'off',
];

/** Compares the message, because errors lose their class on the way to a page. */
export function isAreaCaptureCancelled(error: unknown): boolean {
  const message = error instanceof Error ? error.message : error;
  return typeof message === 'string' && message.includes(AREA_CAPTURE_CANCELLED);
}

const isIdentifier = (value: unknown): boolean => Number.isSafeInteger(value) && (value as number) > 0;

export function isValidSendTarget(value: unknown): value is SendTarget {
  if (typeof value !== 'object' || value === null) return false;
  const { roomId, parentMessageId, roomName, inThread } = value as Record<string, unknown>;
  return (
    isIdentifier(roomId) &&
    (parentMessageId === undefined || isIdentifier(parentMessageId)) &&
    (roomName === undefined || typeof roomName === 'string') &&
    (inThread === undefined || typeof inThread === 'boolean')
  );
}
