/*
 * Supplies the upload limits and the translated messages for exceeding them. `toUploadLimits`
 * fills in missing limits, and `tooLargeText` takes its result, so a message names the same limit
 * as the check.
 */
import { translator } from '../../foundation/text/translator';
import { DEFAULT_MAX_FILE_MB, DEFAULT_MAX_VIDEO_MB, MAX_UPLOAD_FILES } from '../../server/chatService/checkChatUploads';

export interface UploadLimits {
  maxFileMb: number;
  maxVideoMb: number;
}

/**
 * Only the type counts: null or the string "20" gives the default, but 0 is kept as a limit.
 */
const numberOr = (value: unknown, otherwise: number) => (typeof value === 'number' ? value : otherwise);

/** Uses default limits if the tenant has set none. */
export const toUploadLimits = (maxFileMb: unknown, maxVideoMb: unknown): UploadLimits => ({
  maxFileMb: numberOr(maxFileMb, DEFAULT_MAX_FILE_MB),
  maxVideoMb: numberOr(maxVideoMb, DEFAULT_MAX_VIDEO_MB),
});

/**
 * The default also applies when a caller passes undefined.
 */
export const tooManyFilesText = (limit = MAX_UPLOAD_FILES): string =>
  translator.__('upload_max_file_error').replace('$number', String(limit));

export const tooLargeText = (
  reason: 'video_too_large' | 'file_too_large',
  { maxVideoMb, maxFileMb }: UploadLimits,
): string =>
  reason === 'video_too_large'
    ? translator.__('video_file_size_error').replace('$size', `${maxVideoMb} MB`)
    : translator.__('file_size_error').replace('$size', `${maxFileMb} MB`);
