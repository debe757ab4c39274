/*
 * Accepts a zip with callbacks that take its id. Only `removeZip` may return a promise to wait
 * for.
 */
import type { DriveZip } from '../zips/driveZip';

export interface DriveZipCardProps {
  zip: DriveZip;
  revealLabel: string;
  saveZip: (zipId: string) => void;
  cancelZip: (zipId: string) => void;
  removeZip: (zipId: string) => Promise<void> | void;
  revealZip: (zipId: string) => void;
}

/* Not built yet: draws nothing. */
export function DriveZipCard(_props: DriveZipCardProps) {
  return null;
}
