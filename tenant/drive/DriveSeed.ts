/** Each role has more permissions than the one before it. */
export const driveRoles = ['viewer', 'commenter', 'editor', 'manager'] as const;
export type DriveRole = (typeof driveRoles)[number];

/** A drive of a sample company. Its owner and members are given by their keys in `CompanySeed`. */
export interface DriveSeed {
  name: string;
  /** Key of the person who owns the drive. Not set for shared drives. */
  owner?: string;
  members?: Record<string, DriveRole>;
  everybody?: DriveRole;
  /** Storage limit of the drive. */
  megabytes?: number;
  entries: EntrySeed[];
}

/** A file or, with `entries`, a folder. The extension of a file determines its type. */
export interface EntrySeed {
  name: string;
  entries?: EntrySeed[];
  from?: string;
  /** Time since the last change, for example "3d 2h". */
  ago?: string;
  /** Text in the file. By default, content for its type is generated. */
  text?: string;
  /** By default, every file has different content. Two files with the same type, size and `content` are duplicates. */
  content?: string;
  /** Size in bytes. By default, the file has a typical size for its type. */
  size?: number;
  /** Number of versions. 1 by default. */
  versions?: number;
  shares?: Record<string, DriveRole>;
  /** Time since the item was moved to the trash, for example "2d". */
  trashed?: string;
  scan?: 'pending' | 'infected';
}
