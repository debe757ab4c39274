/*
 * Turns the verdict of the upload check into a yes-or-no answer and a toast for the user. The same
 * limits go into the check and into the wording, so a text about size speaks of the limits that
 * the files were measured against. A refusal counts even when there are no words for its reason:
 * the result is then true without a toast.
 */
import type { Conf } from '../../foundation/config/Conf';
import { translator } from '../../foundation/text/translator';
import { showToast, TOAST_MS } from '../../foundation/utils/showToast';
import type { AttachmentRules } from '../../server/chatAdapters/records';
import { checkChatUploads, type UploadVerdict } from '../../server/chatService/checkChatUploads';
import { tooLargeText, tooManyFilesText, toUploadLimits, type UploadLimits } from '../uploads/uploadLimitTexts';

function wordsOf({ reason, message, blocked }: UploadVerdict, limits: UploadLimits): string | undefined {
  switch (reason) {
    case 'refused_extension':
      return message;
    case 'too_many':
      return tooManyFilesText();
    case 'blocked_extension': {
      // Files without a name are dropped from the list. If none is left, the joined text is empty
      // and a general wording takes its place.
      const names = blocked.map(({ name }) => name).filter(Boolean);
      const blockedTypes = names.join(', ') || translator.__('upload_unsupported_extension');
      return translator.__('upload_blocked_file_type') + blockedTypes;
    }
    case 'video_too_large':
    case 'file_too_large':
      return tooLargeText(reason, limits);
    default:
      return undefined;
  }
}

/** True when the tenant's upload rules refuse one of the files. The user is told why. */
export function refuseAttachments(files: readonly File[], conf: Partial<Conf>): boolean {
  const limits = toUploadLimits(conf.MaxAttachmentSizeMb, conf.MaxVideoAttachmentSizeMb);
  const rules = (conf.AttachmentRules as AttachmentRules | null | undefined) ?? null;
  const verdict = checkChatUploads(files, { ...limits, rules });
  if (verdict.ok) return false;
  const words = wordsOf(verdict, limits);
  if (words) showToast(words, 'error', { autoClose: TOAST_MS });
  return true;
}
