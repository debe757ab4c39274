import type { DriveState } from '../state/driveState';

export interface SkippedFile {
  id: string;
  /** Null when nothing here knows it. */
  name: string | null;
  reason: string;
  message: string | null;
}

interface Receipt {
  skipped: Array<{ id: string; reason: string; message?: string | null | undefined }>;
}

/**
 * The files that a receipt says were left as they are. `names` by file id; the listings read so far may know others.
 */
export function skippedFiles(
  receipt: Receipt | null,
  names: Record<string, string>,
  pages: DriveState['pages'],
): SkippedFile[] {
  const listedName = (fileId: string) => {
    for (const { items } of Object.values(pages)) {
      const item = items.find(({ id }) => id === fileId);
      if (item) return item.name;
    }
    return null;
  };
  return (receipt?.skipped ?? []).map(({ id, reason, message }) => ({
    id,
    name: names[id] ?? listedName(id),
    reason,
    message: message ?? null,
  }));
}
