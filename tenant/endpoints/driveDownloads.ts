/*
 * Starts zips of chosen items and lets their owner follow, list and delete them. The zips of a
 * company share one map, so the routes compare the owner before they show or delete one. The list
 * is reversed because a map keeps the order of insertion, which puts the latest zip first.
 */
import { z } from 'zod';
import { isTrashed } from '../drive/driveAccess';
import { driveOf } from '../drive/driveOf';
import { driveId, driveRoute } from '../drive/driveRoute';
import { deleteZip, startZip, type ZipDownload, zipPayload, zipsOf } from '../drive/zipDownloads';
import { id } from '../http/fields';
import { refuse } from '../http/refuse';
import type { SignedInCall } from '../http/route';

/**
 * Another person's zip gives the same 404 as an unknown one.
 */
function findZip({ company, me, params }: SignedInCall): ZipDownload {
  const zip = zipsOf(company).get(Number(params.zip));
  return zip?.owner === me ? zip : refuse(404, 'not_found', 'This zip is no longer kept.');
}

/**
 * Endpoints for downloading several files as one zip. The client asks for the progress while the server creates the
 * zip.
 */
export const driveDownloads = [
  driveRoute(
    'POST /downloads',
    { body: z.strictObject({ items: z.array(z.strictObject({ drive_id: driveId, item_id: id })).min(1) }) },
    ({ company, me, body }) => {
      // Unknown ids disappear here, since `flatMap` adds nothing for an empty array: of the ids 1,
      // 2 and 9, with 9 unknown, two items remain.
      const chosen = body.items.flatMap(({ item_id }) => driveOf(company).items.get(item_id) ?? []);
      const items = chosen.filter((item) => !isTrashed(item));
      return { download: zipPayload(company, startZip(company, me, items)) };
    },
  ),
  driveRoute('GET /downloads', {}, ({ company, me }) => ({
    downloads: [...zipsOf(company).values()]
      .filter(({ owner }) => owner === me)
      .reverse()
      .map((zip) => zipPayload(company, zip)),
  })),
  driveRoute('GET /downloads/:zip', {}, (call) => ({ download: zipPayload(call.company, findZip(call)) })),
  driveRoute('DELETE /downloads/:zip', {}, async (call) => {
    await deleteZip(call.company, findZip(call));
    return {};
  }),
];
