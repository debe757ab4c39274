import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { eachOf, filledTextOrNull, isPayload } from '../../server/chatAdapters/valueRules';
import { NoResponse, requireResponse } from '../../server/requireResponse';
import type { AskAiAttachment, AskAiUpload } from '../records/askAiRecords';
import { uploadAskAiAttachments } from '../service/library';
import { selectAskAiUploads } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';

const MOST_BYTES = 8 * 1024 * 1024;
const OFFICE = 'application/vnd.openxmlformats-officedocument';
const TYPES = new Set([
  'image/png',
  'image/jpeg',
  'image/webp',
  'image/gif',
  'application/pdf',
  'application/msword',
  `${OFFICE}.wordprocessingml.document`,
  'application/vnd.ms-excel',
  `${OFFICE}.spreadsheetml.sheet`,
  'text/csv',
  'text/plain',
]);
const NAMES = /\.(?:png|jpe?g|webp|gif|pdf|docx?|xlsx?|csv|txt)$/i;

/**
 * The store can't contain File objects, so it only has their keys. When a key is no longer used, its file is removed
 * from memory as well.
 */
const files = new WeakMap<object, File>();
export const rememberAttachmentFile = (key: object, file: File): void => void files.set(key, file);
export const attachmentFileFor = (key: object | undefined): File | undefined => key && files.get(key);

/**
 * Returns the translation key of the reason why a file can't be attached. The text contains the placeholder "{name}".
 * Null when the file can be attached.
 */
export function checkAskAiAttachment({ name, type, size }: Pick<File, 'name' | 'type' | 'size'>): string | null {
  if (!TYPES.has(type.toLowerCase()) && !NAMES.test(name)) return 'ask_ai_attachment_type';
  return size > MOST_BYTES ? 'ask_ai_attachment_size' : null;
}

const toAttachment =
  (file: File, { fileKey }: AskAiUpload) =>
  (value: unknown): AskAiAttachment | null => {
    if (!isPayload(value)) return null;
    const signedId = filledTextOrNull(value.signed_id);
    const filename = filledTextOrNull(value.filename);
    if (!signedId || !filename) return null;
    return {
      signed_id: signedId,
      filename,
      content_type: typeof value.content_type === 'string' ? value.content_type : file.type,
      byte_size: typeof value.byte_size === 'number' ? value.byte_size : file.size,
      previewKey: fileKey,
    };
  };

/**
 * Uploads a file for the current question. The attachment is added to that question even if the user has opened another
 * conversation meanwhile.
 */
export const uploadAskAiAttachmentAsync =
  (id: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    const upload = selectAskAiUploads(getState()).find((each) => each.id === id);
    const file = attachmentFileFor(upload?.fileKey);
    if (!token || !upload || !file) return;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const { attachments } = requireResponse(await uploadAskAiAttachments(token, [file]));
      if (!stillSignedIn()) return;
      const [attachment] = eachOf(attachments, toAttachment(file, upload));
      if (!attachment) throw new NoResponse();
      dispatch(askAiActions.askAiUploadCompleted({ id, attachment }));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.error('[askAi/panel]', 'attachment upload failed', describeFailure(failure));
      dispatch(askAiActions.askAiUploadFailed(id));
    }
  };
