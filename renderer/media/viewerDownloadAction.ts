import type { RootState } from '../foundation/store/store';
import { type DownloadDescription, downloadAttachment } from './downloadAttachment';

/**
 * Returns the action of a viewer's download button. Null when there is no file to download, or when the user's account
 * is restricted.
 */
export function viewerDownloadAction(
  { auth, peopleData }: RootState,
  description: DownloadDescription | null,
): (() => void) | null {
  const isRestricted = peopleData.peopleById.get(auth.currentUserId)?.isRestricted;
  if (isRestricted || !description?.downloadUrl) return null;
  return () => downloadAttachment({ ...description, sessionId: auth.sessionId });
}
