import { perCompany } from './perCompany';
import type { Person } from './records';

interface OwnPhoto {
  bytes: Buffer;
  type: string;
  /** Unix time in seconds. Part of the photo's URL, so that clients don't show an old photo from their cache. */
  updatedAt: number;
}

export const ownPhotos = perCompany(() => new Map<Person, OwnPhoto>());
