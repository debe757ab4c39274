/*
 * Supplies the reply box of a thread with its attachment handlers and limits. The hook reads the
 * number of attached files, the chat's upload permission and the configured limits from the store,
 * and passes them to the shared checks. Accepted files go back to the store under the draft key.
 */
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AttachmentOptions } from '../composer/attachments/handleComposerPaste';
import { type AttachmentCheck, validateAttachmentFiles } from '../composer/uploads/validateAttachmentFiles';
import { checkAttachmentCount } from '../composer/uploads/validateDroppedFiles';
import { noticeActions } from '../foundation/dialogs/noticeActions';
import type { AppDispatch, AppThunk, RootState } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import type { AttachmentItem, AttachmentRules } from '../server/chatAdapters/records';
import { MAX_UPLOAD_FILES } from '../server/chatService/checkChatUploads';
import { setReplyFiles } from './replyDrafts';
import { selectReplyBox } from './threadsSelectors';

/**
 * Adds a file to the reply box. Reads the current files from the store each time, because several files can be added at
 * once.
 */
const addFile =
  (draftKey: string, item: AttachmentItem): AppThunk =>
  (dispatch, getState) => {
    const { files } = selectReplyBox(getState(), draftKey);
    dispatch(setReplyFiles(draftKey, [...files, item]));
  };

type ReplyFiles = AttachmentOptions & {
  filesAllowed: boolean;
  /**
   * The caller gets the limits without the file count, which the hook adds itself when it
   * validates files.
   */
  limits: Omit<AttachmentCheck, 'existingCount'>;
};

export function useReplyFiles(draftKey: string, chatId: string): ReplyFiles {
  const dispatch = useDispatch<AppDispatch>();
  const existingCount = useSelector((state: RootState) => selectReplyBox(state, draftKey).files.length);
  // Only an explicit false forbids uploads, so a chat that isn't in the store counts as allowed.
  const canUpload = useSelector(({ chats }: RootState) => chats.byId.get(chatId)?.canUploadFile !== false);
  // The selector builds a new object on each run. Without the shallow comparison, unrelated store
  // changes would render the component again.
  const { isAllowed, ...sizes } = useSelector(
    ({ auth: { conf } }: RootState) => ({
      isAllowed: conf.AllowFileUploads !== false,
      maxAttachmentSizeMb: conf.MaxAttachmentSizeMb,
      maxVideoAttachmentSizeMb: conf.MaxVideoAttachmentSizeMb,
      attachmentRules: conf.AttachmentRules as AttachmentRules | null,
    }),
    shallowEqual,
  );
  const dialogue = (notice: Parameters<typeof noticeActions.dialogue>[0]) => dispatch(noticeActions.dialogue(notice));
  const limits = { ...sizes, dialogue };
  return {
    limits,
    filesAllowed: isAllowed && canUpload,
    onFilesRefused: () =>
      showToast('upload_file_attachment_disabled_for_this_conversation', 'info', { autoClose: 5000 }),
    addMultimediaMsg: (item) => dispatch(addFile(draftKey, item)),
    // Uses the count from the last render, whereas adding a file reads the store afresh.
    checkAttachmentLimit: (count) => checkAttachmentCount(existingCount, count, MAX_UPLOAD_FILES, dialogue),
    validateTarnisFiles: (files) => validateAttachmentFiles(files, { ...limits, existingCount }),
    dialogue,
  };
}
