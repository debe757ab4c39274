import type { DriveState } from '../state/driveState';

export interface SkippedFile {
  id: string;
  name: string | null;
  reason: string;
  message: string | null;
}

interface Receipt {
  skipped: Array<{ id: string; reason: string; message?: string | null | undefined }>;
}

/**
 * Returns the files that the tidy-up or duplicates tool has skipped. `names` is keyed by file ID. Missing names are
 * taken from the folders that are already loaded.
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
