/*
 * Takes a chat file from registration through upload to completion, and serves its bytes.
 * Registering creates a pending record and a signed upload address, the PUT to that address fills
 * the record, and completing marks it ready, so the calls have to come in this order. Room routes
 * and open storage routes meet in company.files, where the record is found by id. Profile pictures
 * are served here too, but come from people's own photos or drawn portraits.
 */
import { z } from 'zod';
import type { PortraitSeed } from '../CompanySeed';
import { filePayload } from '../chat/filePayload';
import { type RoomCall, roomRoute } from '../chat/roomRoute';
import { ownPhotos } from '../company/ownPhotos';
import { isoTime } from '../company/personPayload';
import type { StoredFile } from '../company/records';
import { rangeReply } from '../files/rangeReply';
import { checkAddress, signedAddress } from '../files/signedAddress';
import { nonBlank, pageNumber, pageOf, perPage, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { rawBytes } from '../http/readBody';
import { refuse } from '../http/refuse';
import { openRoute } from '../http/route';
import { drawPortrait } from '../images/drawPortrait';

const MEGABYTE = 1_048_576;
/**
 * Tells the client how long the upload address lasts. It isn't passed to signedAddress, so
 * changing it alone doesn't change the address.
 */
const UPLOAD_LIFETIME_SECONDS = 3600;

/**
 * The declared size may be at most 500 × 1,048,576 = 524,288,000 bytes.
 */
const newFileRules = z.strictObject({
  media_type: z.enum(['image', 'gif', 'video', 'file']),
  mime_type: text,
  original_filename: nonBlank,
  file_size_bytes: z
    .number()
    .int()
    .positive()
    .max(500 * MEGABYTE),
  width_px: z.number().positive().optional(),
  height_px: z.number().positive().optional(),
});

/**
 * Asks for no more than the company and the parameters, so that open routes, which have no room,
 * can use it as well. An id that isn't a number finds nothing and gives the 404.
 */
function findFile(call: Pick<RoomCall, 'company' | 'params'>): StoredFile {
  return call.company.files.get(Number(call.params.file)) ?? refuse(404, 'media_not_found', 'This file is gone.');
}

/** Endpoints for chat files. The URLs for uploads and downloads are signed, so they need no access token. */
export const files = [
  roomRoute('POST /media', { body: newFileRules }, ({ company, body }) => {
    const file: StoredFile = {
      id: company.nextId(),
      name: body.original_filename,
      type: body.mime_type,
      kind: body.media_type,
      width: body.width_px,
      height: body.height_px,
      state: 'pending',
      // Stands in until the upload replaces this function. Its length of 0 is how the complete
      // route knows that nothing has arrived.
      bytes: () => Buffer.alloc(0),
    };
    company.files.set(file.id, file);
    return new Reply(201, {
      media: filePayload(company, file),
      upload_url: signedAddress(company, file, 'PUT'),
      storage_key: `chat/${file.id}`,
      expires_in: UPLOAD_LIFETIME_SECONDS,
    });
  }),

  roomRoute('PATCH /media/:file/complete', {}, (call) => {
    const file = findFile(call);
    // An upload of zero bytes counts as missing too.
    if (!file.bytes().length) return refuse(422, 'upload_missing', 'No bytes have arrived for this file.');
    file.state = 'ready';
    return { media: filePayload(call.company, file) };
  }),

  roomRoute('DELETE /media/:file', {}, (call) => {
    // A second delete of the same file gets the 404 from findFile.
    call.company.files.delete(findFile(call).id);
  }),

  roomRoute('GET /files', { query: z.strictObject({ page: pageNumber, per_page: perPage(15) }) }, (call) => {
    const { company, room, query } = call;
    // toReversed makes a copy, so the room keeps its own order while the list starts at the last
    // message. Rows are files, not messages: three messages with 2, 0 and 1 files give a total of
    // 3.
    const all = room.messages.toReversed().flatMap((message) =>
      message.files.map((file) => ({
        ...filePayload(company, file),
        message_id: message.id,
        created_at: isoTime(message.createdAt),
        uploaded_by: { id: message.author.id, name: message.author.name },
      })),
    );
    const { items, hasMore } = pageOf(all, query.page, query.per_page);
    const meta = { current_page: query.page, per_page: query.per_page, total_count: all.length, has_more: hasMore };
    return { files: items, meta };
  }),

  openRoute('PUT /storage/:file/:name', { query: z.looseObject({}), body: rawBytes }, (call) => {
    // There is no signed-in user on this route, so the address has to be checked before the file
    // is touched.
    checkAddress(call);
    const file = findFile(call);
    // The header must equal the registered type exactly; even an added parameter leads to a
    // refusal.
    if (call.request.headers['content-type'] !== file.type) refuse(403, 'SignatureDoesNotMatch', 'Another type.');
    file.bytes = () => call.body;
    return new Reply(200);
  }),

  openRoute('GET /storage/:file/:name', { query: z.looseObject({}) }, (call) => {
    checkAddress(call);
    const file = findFile(call);
    const bytes = file.bytes();
    // The end of a range is inclusive but subarray stops before its end, hence the + 1: bytes 0 to
    // 99 become subarray(0, 100), which is 100 bytes.
    return rangeReply(call.request, bytes.length, file.type, (start, end) => bytes.subarray(start, end + 1));
  }),

  openRoute('GET /avatars/:picture', {}, ({ company, params }) => {
    // parseInt stops at the first character that isn't a digit, so '12.png' gives 12, where Number
    // would give NaN.
    const person = company.people.get(Number.parseInt(params.picture ?? '', 10));
    const own = person && ownPhotos(company).get(person);
    if (!own && !person?.portrait) return refuse(404, 'not_found', 'There is no such picture.');
    // The person's own photo wins over the portrait. Without one, the check above has made sure
    // that there is a portrait, which is what the cast relies on.
    const bytes = own?.bytes ?? drawPortrait(person?.portrait as PortraitSeed);
    return new Reply(200, bytes, { 'content-type': own?.type ?? 'image/png', 'cache-control': 'max-age=86400' });
  }),
];
