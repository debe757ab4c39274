import { perCompany } from './perCompany';
import type { Person } from './records';

interface OwnPhoto {
  bytes: Buffer;
  type: string;
  /** Unix time in seconds. Clients load the photo again when it changes. */
  updatedAt: number;
}

export const ownPhotos = perCompany(() => new Map<Person, OwnPhoto>());
