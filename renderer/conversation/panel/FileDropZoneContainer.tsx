/*
 * Connects the drop zone to the store. The draft's attachments, the upload state and the limits
 * are read for the chat selected in the navigation, while dropped files are added to the chat in
 * `chatId`. The caller therefore has to pass the id of the selected chat. Refusals go back to the
 * store as dialogs.
 */
import type { ReactNode } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { addMultimediaMsg } from '../../composer/send/draftActions';
import { selectChatMediaProgress } from '../../composer/uploads/chatMediaUploadSlice';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { AttachmentRules } from '../../server/chatAdapters/records';
import { FileDropZone } from './FileDropZone';

/**
 * An upload counts as running when either of the two upload states reports one. Files need the
 * chat's permission, but the company setting blocks them only when it is exactly `false`, so a
 * missing setting allows them.
 */
function mapState(state: RootState) {
  const { selectedChatId } = state.navigation;
  const chat = state.chats.byId.get(selectedChatId);
  const { conf } = state.auth;
  return {
    multimediaMessageBody: chat?.multimediaMessageBody,
    isUploading:
      selectChatMediaProgress(state, selectedChatId).isUploading ||
      state.fileUpload[selectedChatId]?.isUploading === true,
    allowFileUploads: Boolean(chat?.canUploadFile) && conf.AllowFileUploads !== false,
    maxAttachmentSizeMb: conf.MaxAttachmentSizeMb,
    maxVideoAttachmentSizeMb: conf.MaxVideoAttachmentSizeMb,
    attachmentRules: conf.AttachmentRules as AttachmentRules | null,
  };
}

interface DropZoneProps {
  children: ReactNode;
  canPost: boolean;
  chatId: string;
}

export const FileDropZoneContainer = withErrorHandler(function DropZoneOfChat(props: DropZoneProps) {
  const { chatId } = props;
  const dispatch = useDispatch<AppDispatch>();
  // `mapState` builds a new object on each run, so `shallowEqual` compares the fields instead. The
  // empty default is applied after that comparison, because a new array inside `mapState` would
  // look like a change each time.
  const { multimediaMessageBody = [], ...state } = useSelector(mapState, shallowEqual);
  return (
    <FileDropZone
      {...state}
      multimediaMessageBody={multimediaMessageBody}
      canPost={props.canPost}
      addMultimediaMsg={(item) => dispatch(addMultimediaMsg(item, chatId))}
      dialogue={(notice) => dispatch(noticeActions.dialogue(notice))}
    >
      {props.children}
    </FileDropZone>
  );
});
