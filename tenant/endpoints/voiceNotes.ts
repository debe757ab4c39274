import { z } from 'zod';
import { sendMessage } from '../chat/changeMessages';
import { checkCanWrite } from '../chat/checkCanWrite';
import { notifyRoom } from '../chat/events';
import { replyFields } from '../chat/makeMessage';
import { messagePayload } from '../chat/messagePayload';
import { roomRoute } from '../chat/roomRoute';
import { findMessage } from '../chat/rooms';
import type { StoredFile } from '../company/records';
import { flag, id } from '../http/fields';
import { Reply } from '../http/Reply';

const TRANSCRIPT_DELAY = 1500;

/** Endpoint for voice messages. Their transcript is added a moment later. */
export const voiceNotes = [
  roomRoute(
    'POST /voice_notes',
    {
      body: z.strictObject({
        audio: z.instanceof(File),
        duration_ms: z.coerce.number().int().positive().optional(),
        parent_message_id: id.optional(),
        also_send_to_channel: flag.default(false),
      }),
    },
    async ({ company, me, room, membership, body }) => {
      const parent = body.parent_message_id ? findMessage(room, body.parent_message_id) : null;
      const place = replyFields(parent, { alsoInRoom: body.also_send_to_channel });
      checkCanWrite(room, membership, place.inThread);
      const bytes = Buffer.from(await body.audio.arrayBuffer());
      const file: StoredFile = {
        id: company.nextId(),
        name: body.audio.name,
        type: body.audio.type || 'audio/webm',
        kind: 'file',
        durationMs: body.duration_ms,
        state: 'ready',
        bytes: () => bytes,
      };
      company.files.set(file.id, file);
      let transcript = { status: 'pending', text: '' };
      const message = sendMessage(company, room, me, {
        text: '',
        files: [file],
        ...place,
        extras: () => ({ transcript }),
      });
      setTimeout(() => {
        transcript = { status: 'completed', text: 'This is what the voice note says.' };
        notifyRoom(company, room, 'message:updated', { id: message.id, update_kind: 'transcript', transcript });
      }, TRANSCRIPT_DELAY).unref();
      return new Reply(201, { message: messagePayload(company, message, me) });
    },
  ),
];
