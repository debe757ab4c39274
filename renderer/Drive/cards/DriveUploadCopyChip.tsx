/*
 * Accepts an upload copy with its callbacks, which may be synchronous or return a promise, and
 * uses none of them.
 */
import type { UploadCopy } from '../duplicates/duplicatesState';

export interface DriveUploadCopyChipProps {
  copy: UploadCopy;
  canRemove: boolean;
  online: boolean;
  onKeepBoth: (itemId: string) => Promise<void> | void;
  onRemove: (itemId: string) => Promise<void> | void;
}

/* Not built yet: draws nothing. */
export function DriveUploadCopyChip(_props: DriveUploadCopyChipProps) {
  return null;
}
