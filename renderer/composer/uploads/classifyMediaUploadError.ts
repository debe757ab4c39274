/*
 * Turns whatever an upload threw into one of four reasons, with a message where one may be shown.
 * Code and status are looked up in both the error itself and its `response`.
 */
import { isPayload, nonBlankOrNull, payloadOrEmpty } from '../../server/chatAdapters/valueRules';
import type { UploadFailReason } from './chatMediaUploadSlice';

const FORMAT_CODES = [
  'unsupported_media_type',
  'unsupported_extension',
  'renderable_extension',
  'renderable_mime',
  'blocked_extension',
  'blocked_mime',
  'mime_type_mismatch',
  'extension_content_mismatch',
];

/**
 * The order matters: a 403 counts as `disabled` even if its code names a format. Anything
 * unrecognized becomes `network`.
 */
function reasonOf(code: unknown, status: unknown): UploadFailReason {
  if (code === 'file_uploads_disabled' || status === 403) return 'disabled';
  if (code === 'file_too_large' || status === 413) return 'too_large';
  return status === 415 || FORMAT_CODES.includes(String(code)) ? 'format' : 'network';
}

/** Returns why an upload failed. The server's message is only included if it is meant for users. */
export function classifyMediaUploadError(error: unknown): { failReason: UploadFailReason; failMessage?: string } {
  const failure = payloadOrEmpty(error);
  const response = payloadOrEmpty(failure.response);
  const responseError = payloadOrEmpty(payloadOrEmpty(response.data).error);
  const body = isPayload(failure.error) ? failure.error : responseError;
  // The error's own code takes precedence over one in the server's body.
  const code = failure.code ?? body.code ?? responseError.code;
  const isWorded = ['file_uploads_disabled', 'file_too_large', ...FORMAT_CODES].includes(String(code));
  // A 403 with the code `forbidden` gives `disabled` without a message, because that code isn't
  // listed.
  const failMessage = isWorded ? nonBlankOrNull(body.message)?.trim() : undefined;
  return { failReason: reasonOf(code, response.status ?? failure.status), ...(failMessage && { failMessage }) };
}
