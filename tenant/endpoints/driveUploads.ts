/*
 * Runs uploads as sessions that go from open to composing and end with a result or an error. A
 * client opens a session, sends its parts and completes it; composing goes on after that reply, so
 * the outcome is read by asking for the session again. Saving a chat attachment goes through the
 * same session and compose step but needs no parts, because the server already has the bytes.
 */
import { z } from 'zod';
import { perCompany } from '../company/perCompany';
import { driveId, driveRoute, folderId } from '../drive/driveRoute';
import {
  compose,
  deleteUploadSession,
  openSession,
  partsCount,
  receivePart,
  type UploadSession,
  uploadSessions,
} from '../drive/uploadSessions';
import { flag, id, nonBlank, text } from '../http/fields';
import { streamedBody } from '../http/readBody';
import { refuse } from '../http/refuse';
import type { SignedInCall } from '../http/route';
import { storeBlob } from '../recorder/blobs';

const sessions = '/api/v1/uploads/sessions';

/**
 * Parts are sorted by number because they are listed in order of arrival: 10, 2, 1 becomes 1, 2,
 * 10, where the default sort would put 10 before 2. A client can see from the list which parts to
 * send again. The result and error fields are left out, not null, until there is something to
 * report.
 */
const payload = (session: UploadSession) => ({
  upload_session: {
    token: session.token,
    status: session.status,
    part_size: session.partSize,
    parts_count: partsCount(session),
    uploaded_parts: [...session.parts].sort((one, other) => one - other),
    ...(session.result && { result: session.result }),
    ...(session.error && { error: session.error.message, error_code: session.error.code }),
  },
});

/**
 * A token of another user gets the same 404 as an unknown one.
 */
function findSession({ company, me, params }: SignedInCall): UploadSession {
  const session = uploadSessions(company).get(params.token ?? '');
  return session?.owner === me ? session : refuse(404, 'not_found', 'This upload is not known here any more.');
}

/**
 * Chat attachments that were saved to the drive, keyed by request, so that a repeated request creates no second file.
 */
const saves = perCompany(() => new Map<string, UploadSession>());

/**
 * Endpoints for saving files to the drive. Clients upload a file in parts, which can arrive in any order. Chat
 * attachments are copied on the server.
 */
export const driveUploads = [
  driveRoute(
    `POST ${sessions}`,
    {
      body: z.strictObject({
        purpose: z.enum(['drive', 'drive_version']),
        filename: nonBlank,
        byte_size: z.number().int().positive(),
        content_type: text,
        context: z.strictObject({
          via: z.literal('desktop'),
          drive_id: driveId,
          parent_id: folderId,
          rel_path: text.optional(),
          create_only: flag.optional(),
          item_id: id.optional(),
          base_version_id: id.optional(),
          change_summary: text.max(2000).nullish(),
          force: flag.optional(),
        }),
      }),
    },
    ({ company, me, body }) => {
      const { purpose, filename: name, byte_size: size, context } = body;
      // Clients may send null for no summary, while the session is given undefined in that case.
      const summary = context.change_summary ?? undefined;
      return payload(
        openSession(company, me, { purpose, name, size, context: { ...context, change_summary: summary } }),
      );
    },
  ),
  driveRoute(`GET ${sessions}/:token`, {}, (call) => payload(findSession(call))),
  driveRoute(`PUT ${sessions}/:token/parts/:part`, { body: streamedBody }, async (call) => {
    // The session is looked up before receivePart gets the request, so a part for an unknown
    // upload is refused without being stored.
    await receivePart(findSession(call), Number(call.params.part), call.request);
    return {};
  }),
  driveRoute(`POST ${sessions}/:token/complete`, {}, (call) => {
    const session = findSession(call);
    // Only an open session starts to compose. In any other state the call just reports where the
    // session stands, so a client may repeat it.
    if (session.status === 'open') {
      // With three parts expected and two received, 2 < 3 refuses the call, and the session stays
      // open for the last part.
      if (session.parts.size < partsCount(session)) refuse(422, 'parts_missing', 'Some parts have not arrived yet.');
      // Not awaited, so the reply doesn't wait for the file to be put together.
      void compose(call.company, session);
    }
    return payload(session);
  }),
  driveRoute(`DELETE ${sessions}/:token`, {}, async (call) => {
    const session = findSession(call);
    // A session that is being composed can't be withdrawn; before or after that it can be deleted.
    if (session.status === 'composing') refuse(409, 'session_closed', 'This upload is about to end.');
    await deleteUploadSession(call.company, session);
    return {};
  }),

  driveRoute(
    'POST /save_attachment',
    {
      body: z.strictObject({
        message_id: id,
        attachment_id: id,
        drive_id: driveId,
        parent_id: folderId,
        request_id: nonBlank,
      }),
    },
    async ({ company, me, body }) => {
      // The user's id is part of the key, so two people who happen to send the same request id
      // don't get each other's session.
      const key = `${me.id} ${body.request_id}`;
      const earlier = saves(company).get(key);
      // A repeated request gets the first session back in whatever state it has reached.
      if (earlier) return payload(earlier);
      const message = company.messages.get(body.message_id);
      // The caller must be a member of the message's room. A missing message, a foreign room and a
      // missing attachment all end in the same 404.
      const file = message?.room.members.has(me.id) && message.files.find((each) => each.id === body.attachment_id);
      if (!file) return refuse(404, 'not_found', 'This attachment is gone.');
      const bytes = file.bytes();
      const context = { drive_id: body.drive_id, parent_id: body.parent_id };
      const session = openSession(company, me, { purpose: 'drive', name: file.name, size: bytes.length, context });
      // Registered before the first await, so that a repeated request arriving while the bytes are
      // being stored finds this session.
      saves(company).set(key, session);
      // The blob has to be in place before compose runs, since no parts ever arrive for this
      // session.
      session.blob = await storeBlob(company, file.name, file.type, bytes);
      void compose(company, session);
      return payload(session);
    },
  ),
];
