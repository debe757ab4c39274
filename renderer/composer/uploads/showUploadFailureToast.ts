/*
 * Tells the user in one error toast why files failed to upload. The names of the failed files
 * become a suffix such as " (a, b)", which follows either the message stored with the first item
 * or a translated text chosen by the reason.
 */
import { translator } from '../../foundation/text/translator';
import { showToast, TOAST_MS } from '../../foundation/utils/showToast';
import type { MediaUploadItem, UploadFailReason } from './chatMediaUploadSlice';

type FailedItem = Pick<MediaUploadItem, 'fileName' | 'failMessage'>;

function wordsOf(reason: UploadFailReason | undefined, names: string): string {
  switch (reason) {
    case 'too_large':
      return translator.__('upload_file_too_large') + names;
    case 'format':
      return translator.__('upload_unsupported_file_type') + names;
    case 'disabled':
      // The only text without names, because here the whole room refuses uploads.
      return translator.__('upload_disabled_for_room');
    default:
      return translator.__('upload_failed_try_again') + names;
  }
}

export function showUploadFailureToast(reason: UploadFailReason | undefined, failed: readonly FailedItem[]): void {
  // Items without a name are dropped, so that the brackets never contain empty entries.
  const named = failed.map(({ fileName }) => fileName).filter(Boolean);
  const names = named.length > 0 ? ` (${named.join(', ')})` : '';
  const given = failed[0]?.failMessage;
  showToast(given ? given + names : wordsOf(reason, names), 'error', { autoClose: TOAST_MS });
}
