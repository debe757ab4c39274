/** From the least to the most that a person may do. */
export const driveRoles = ['viewer', 'commenter', 'editor', 'manager'] as const;
export type DriveRole = (typeof driveRoles)[number];

/** A drive as the seed tells it; people stand under their keys. */
export interface DriveSeed {
  name: string;
  /** Whose own drive this is; a shared one has none. */
  owner?: string;
  members?: Record<string, DriveRole>;
  /** What everybody in the company may do here. */
  everybody?: DriveRole;
  /** How much fits in. */
  megabytes?: number;
  entries: EntrySeed[];
}

/** A folder if it has entries, else a file, whose name tells its kind. */
export interface EntrySeed {
  name: string;
  entries?: EntrySeed[];
  from?: string;
  /** When it was last changed: "3d 2h". */
  ago?: string;
  /** What is in it. Files without one are filled with something that fits their kind. */
  text?: string;
  /** Files of the same kind that name the same have the same bytes. */
  content?: string;
  /** In bytes; one that is usual for its kind unless given. */
  size?: number;
  /** How many versions there are; 1 unless given. */
  versions?: number;
  shares?: Record<string, DriveRole>;
  /** When it was moved to the trash. */
  trashed?: string;
  scan?: 'pending' | 'infected';
}
