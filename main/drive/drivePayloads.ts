/*
 * Checks the data that a page sends with a drive request. One table holds a zod schema for each
 * channel, and both exported types are derived from it, so the runtime check and the static type
 * can't drift apart. `checkDrivePayload` picks the schema by channel and returns the parsed copy,
 * with defaults filled in and unknown keys dropped.
 */
import { z } from 'zod';
import { MAX_DRIVE_BYTES, MAX_DROPPED_PATHS } from '../../common/driveHostRecords';

const id = z.string().min(1).max(255);
/**
 * `parentId` may be null, but it must be present: leaving it out fails the check.
 */
const target = { driveId: id, parentId: id.nullable() };
const byId = z.object({ id });
const byDestination = z.object({ destinationId: id });

const payloads = {
  'drive:session': z.object({
    origin: z.string(),
    accountId: id,
    sessionId: z.string().min(1).max(16_384),
    canWrite: z.boolean().default(false),
    canEdit: z.boolean().default(false),
    maxBytes: z.number().positive().max(MAX_DRIVE_BYTES),
  }),
  'drive:pick': z.object({ ...target, folders: z.boolean() }),
  'drive:drop': z.object({ ...target, paths: z.array(z.string().min(1)).max(MAX_DROPPED_PATHS) }),
  'drive:cancel': byId,
  'drive:retry': byId,
  'drive:edit': z.object({ driveId: id, itemId: id }),
  'drive:version': z.object({
    id,
    note: z.string().max(2000),
    force: z.boolean(),
    saveAs: z.object({ ...target, name: id }).nullable(),
  }),
  'drive:discard': byId,
  'drive:save-copy': byId,
  'drive:signout': z.object({ chosen: z.boolean() }),
  'drive:zip-destination': z.object({ name: z.string().min(1).max(1024) }),
  'drive:zip-save': z.object({ destinationId: id, url: z.string().min(1).max(16_384) }),
  'drive:zip-cancel': byDestination,
  'drive:zip-reveal': byDestination,
} as const;

export type DriveChannel = keyof typeof payloads;
/**
 * The type after parsing, so `canWrite` is a plain boolean here although the page may omit it.
 */
export type DrivePayload<Channel extends DriveChannel> = z.output<(typeof payloads)[Channel]>;

/** Returns the known fields of the page's request. Throws when a field is invalid. */
export function checkDrivePayload<Channel extends DriveChannel>(channel: Channel, value: unknown) {
  const checked = payloads[channel].safeParse(value);
  if (!checked.success) throw new Error('Invalid file operation.');
  return checked.data as DrivePayload<Channel>;
}
