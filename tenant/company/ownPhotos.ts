import { perCompany } from './perCompany';
import type { Person } from './records';

interface OwnPhoto {
  bytes: Buffer;
  type: string;
  /** Seconds; grows with each photo, so that clients drop their cached copies. */
  updatedAt: number;
}

/** The photos that people have uploaded of themselves. */
export const ownPhotos = perCompany(() => new Map<Person, OwnPhoto>());
