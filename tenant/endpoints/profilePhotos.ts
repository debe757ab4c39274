/*
 * Takes an uploaded profile photo, keeps its bytes in memory for the company and replies with the
 * photo's address. People can only replace their own photo.
 */
import { z } from 'zod';
import { ownPhotos } from '../company/ownPhotos';
import { avatarOf } from '../company/personPayload';
import { text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

const uploadRules = {
  query: z.strictObject({
    morel_id: z.coerce.number(),
    user_name: text,
    get_response: z.literal('true'),
    upload_type: z.literal('UUP'),
  }),
  body: z.strictObject({ file: z.instanceof(File) }),
};

/** The document server, which the client uses for uploading profile photos. */
export const profilePhotos = [
  route('POST /fileupload', uploadRules, async ({ company, me, query, body: { file } }) => {
    if (query.morel_id !== me.id) return refuse(403, 'forbidden', "This is somebody else's photo.");
    // A wrong file type is reported in an ordinary reply with an error flag, not as a refusal.
    if (!file.type.startsWith('image/')) return { error: true, errorMsg: 'This file is no picture.' };
    const bytes = Buffer.from(await file.arrayBuffer());
    ownPhotos(company).set(me, { bytes, type: file.type, updatedAt: Math.floor(company.now() / 1000) });
    // Read after storing, so that the address and its `v` parameter reflect the new photo.
    const { url, updatedAt } = avatarOf(company, me);
    return { IMG_URL: `${url}?v=${updatedAt}` };
  }),
];
