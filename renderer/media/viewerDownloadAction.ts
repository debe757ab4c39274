import type { RootState } from '../foundation/store/store';
import { type DownloadDescription, downloadAttachment } from './downloadAttachment';

/** What a viewer's download button does; null where there is nothing to download, or the person may not. */
export function viewerDownloadAction(
  { auth, peopleData }: RootState,
  description: DownloadDescription | null,
): (() => void) | null {
  const isRestricted = peopleData.peopleById.get(auth.currentUserId)?.isRestricted;
  if (isRestricted || !description?.downloadUrl) return null;
  return () => downloadAttachment({ ...description, sessionId: auth.sessionId });
}
