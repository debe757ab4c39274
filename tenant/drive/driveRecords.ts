import type { Person } from '../company/records';
import type { Blob } from '../recorder/blobs';
import type { Contents } from './contents/writeContents';
import type { DriveRole } from './DriveSeed';

export interface Drive {
  id: number;
  name: string;
  /** The person who owns the drive. Null for shared drives. */
  owner: Person | null;
  /** The top folder, which contains all other items. Its `grants` and `everybody` determine who can use the drive. */
  root: DriveItem;
  /** Storage limit in bytes. */
  quota: number;
}

export interface Grant {
  id: number;
  person: Person;
  role: DriveRole;
}

export interface DriveVersion {
  id: number;
  number: number;
  size: number;
  at: number;
  by: Person;
  summary: string | null;
  /** The malware scan of this version. It is pending until the time `until`. */
  scan: { result: 'clean' | 'infected'; until: number };
  /** The stored file. Null for a generated file that was never opened. */
  blob: Blob | null;
  contents: Contents | null;
}

export interface ExternalLink {
  id: number;
  token: string;
  passwordMark: string | null;
  expiresAt: number;
  downloadLimit: number | null;
  downloads: number;
}

export interface DriveItem {
  id: number;
  drive: Drive;
  parent: DriveItem | null;
  name: string;
  kind: 'file' | 'folder';
  createdAt: number;
  updatedAt: number;
  owner: Person;
  updatedBy: Person;
  trashedAt: number | null;
  /** Newest first. Empty for folders. */
  versions: DriveVersion[];
  children: DriveItem[];
  /** False when `children` must be sorted before they are shown. */
  isSorted: boolean;
  /** Who can use this file or folder, and in which role. The roles of a folder also apply to everything in it. */
  grants: Map<Person, Grant>;
  everybody: DriveRole | null;
  links: ExternalLink[];
  /** When each person last previewed or downloaded this file. Empty for folders. */
  openedAt: Map<Person, number>;
}
