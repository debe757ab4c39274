/*
 * Zod schemas and types for uploading and playing recordings, for having notes written again, and
 * for the tokens that go with them. Plain `z.object` schemas drop keys they don't name, while
 * `z.looseObject` keeps them, so a new server field only gets through the loose ones.
 */
import { z } from 'zod';
import { number, optionalText, text, textList } from '../../server/apiSchemas/schemaParts';
import type { RecordOf } from './RecordOf';

export interface AudioUploadFile {
  filename: string;
  content_type: string;
  byte_size: number;
  /** MD5, in Base64. */
  checksum: string;
}

/** URL and limits for the upload of a recording. */
export const AudioUploadTicket = z.object({
  meeting_id: number,
  upload: z.object({
    signed_blob_id: text,
    url: text,
    content_type: text,
    headers: z.record(text, text),
    byte_size: number,
  }),
  limits: z.object({ max_bytes: number, allowed_types: textList }),
});
export type AudioUploadTicket = z.infer<typeof AudioUploadTicket>;

export type RegenerateTarget = 'summary' | 'insights' | 'action_items' | 'all';

export const regenerateResponse = z.object({
  meeting: z.looseObject({ id: number, status: text, artifacts_status: text }),
  target: text,
});

/**
 * Unlike in `regenerateResponse`, `artifacts_status` may be missing here, and `note_template` may
 * be null or missing.
 */
export const reshapeResponse = z.looseObject({
  meeting: z.looseObject({ id: number, status: text, artifacts_status: optionalText }),
  note_template: z.looseObject({ id: number, name: text }).nullish(),
});

/** Token for the notepad's AI chat, for pages that don't have the session token. */
export const CaptureToken = z.object({
  capture_token: z.object({
    token: text,
    scope: z.literal('chat_stream'),
    meeting_id: number.nullable(),
    expires_at: text,
    expires_in: number,
  }),
});
export type CaptureToken = z.infer<typeof CaptureToken>;

/**
 * `z.url()` rejects text that can't be parsed as a URL, which is stricter than the plain text
 * accepted for `upload.url`.
 */
export const audioUrlResponse = z.object({ url: z.url() });

export const ChannelAuth = z.looseObject({ auth: text, channel_data: optionalText });
export type ChannelAuth = RecordOf<typeof ChannelAuth>;
