import type { Person } from '../company/records';
import type { Blob } from '../recorder/blobs';
import type { Contents } from './contents/writeContents';
import type { DriveRole } from './DriveSeed';

export interface Drive {
  id: number;
  name: string;
  /** Whose own drive this is; a shared one has none. */
  owner: Person | null;
  /** The folder of everything; it never shows as an item itself. Who may use the drive is told by its grants. */
  root: DriveItem;
  /** In bytes. */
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
  /** How the malware scan ends, and when. */
  scan: { result: 'clean' | 'infected'; until: number };
  /** Where the bytes are; a file of the seed gets its place when somebody asks for them. */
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
  /** The newest first; none for a folder. */
  versions: DriveVersion[];
  children: DriveItem[];
  /** Whether the children stand in the order of a listing. */
  isSorted: boolean;
  /** Given on this item itself; what lies below it has them as well. */
  grants: Map<Person, Grant>;
  everybody: DriveRole | null;
  links: ExternalLink[];
  /** When somebody last opened it. */
  openedAt: Map<Person, number>;
}
