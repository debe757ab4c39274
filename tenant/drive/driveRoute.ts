import { type ZodType, z } from 'zod';
import { id, pageNumber, perPage } from '../http/fields';
import { refuse } from '../http/refuse';
import { type Route, route, type SignedInCall } from '../http/route';
import type { DriveRole } from './DriveSeed';
import { checkDriveRole, findItem } from './driveAccess';
import type { DriveItem } from './driveRecords';

interface DriveRules<Query extends z.ZodRawShape, Body extends ZodType> {
  query?: Query;
  body?: Body;
}

const nothing = z.strictObject({});
type Nothing = typeof nothing;
// biome-ignore lint/complexity/noBannedTypes: the shape of an object without members
type NoShape = {};

export const driveId = id;
/** Null means the top level of the drive. */
export const folderId = id.nullable().default(null);
export const pages = { page: pageNumber, per_page: perPage(100) };

/**
 * Adds an endpoint for the drive. Its path is below `/api/v1/drive`, for example "GET /recent", unless it begins with
 * "/api/".
 */
export function driveRoute<Query extends z.ZodRawShape = NoShape, Body extends ZodType = Nothing>(
  line: string,
  rules: DriveRules<Query, Body>,
  handler: (call: SignedInCall<z.output<z.ZodObject<Query>>, z.output<Body>>) => unknown,
): Route {
  const [method, path = ''] = line.split(' ');
  const address = path.startsWith('/api/') ? path : `/api/v1/drive${path}`;
  const query = z.strictObject({ via: z.literal('desktop').optional(), ...rules.query });
  return route(`${method} ${address}`, { query, body: (rules.body ?? nothing) as ZodType }, (call) => {
    if (!call.company.seed.apps.drive) refuse(403, 'app_not_enabled', 'Your company doesn’t use the drive.');
    return handler(call as SignedInCall<z.output<z.ZodObject<Query>>, z.output<Body>>);
  });
}

export interface ItemCall<Query = unknown, Body = unknown> extends SignedInCall<Query, Body> {
  item: DriveItem;
}

/**
 * Adds an endpoint below the path of a file or folder, for example "GET /versions". Users need at least the given role
 * on this file or folder.
 */
export function itemRoute<Query extends z.ZodRawShape = NoShape, Body extends ZodType = Nothing>(
  line: string,
  role: DriveRole,
  rules: DriveRules<Query, Body>,
  handler: (call: ItemCall<z.output<z.ZodObject<Query>>, z.output<Body>>) => unknown,
): Route {
  const [method, path = ''] = line.split(' ');
  return driveRoute(`${method} /drives/:drive/items/:item${path}`, rules, (call) => {
    const item = findItem(call.company, call.params.item, call.me);
    if (item.drive.id !== Number(call.params.drive)) refuse(404, 'not_found', 'This item is not available.');
    checkDriveRole(item, call.me, role);
    return handler({ ...call, item });
  });
}
