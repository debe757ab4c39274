/*
 * Shows one dialog for two tasks, and `picker.kind` selects between them: 'send' picks a file for
 * a chat, 'save' picks a folder for attachments. The open picker and the drives come from the
 * store, while the current choice is local and reported by the folder picker. Confirming starts
 * the matching thunk, and for a file it also selects the chat as a forward target.
 */
import { Button } from '@mantine/core';
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { messageActionsActions } from '../../conversation/changes/messageActionsSlice';
import { Spinner } from '../../foundation/controls/Spinner';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { DriveDialogFrame } from '../dialogs/DriveDialogFrame';
import { DriveFolderPicker } from '../picker/DriveFolderPicker';
import type { FolderChoice } from '../picker/folderChoice';
import { orderPickerDrives } from '../state/driveRules';
import { driveActions } from '../state/driveSlice';
import type { DrivePicker } from '../state/driveState';
import { DriveWarning } from '../text/DriveWarning';
import { driveText } from '../text/driveText';
import styles from './DriveChatPicker.module.css';
import { saveAttachmentsToDrive } from './saveAttachments';
import { startDriveSendToChat } from './sendToChats';

function ChatPickerDialog({ picker }: { picker: DrivePicker }) {
  const dispatch = useDispatch<AppDispatch>();
  const { drives, myDriveId, actionError } = useSelector(({ drive }: RootState) => drive);
  const [choice, setChoice] = useState<FolderChoice | null>(null);
  const isSending = picker.kind === 'send';
  const offered = orderPickerDrives(drives, myDriveId, myDriveId);
  const ownId = offered.find(({ id }) => id === myDriveId)?.id;
  // Starts in the user's own drive once that is in the list. Until then the dialog shows a
  // spinner, even if other drives have arrived. After an error the own drive may never come, so
  // the first offered drive is used, if there is one.
  const initialDriveId = ownId ?? (actionError ? offered[0]?.id : undefined);
  const close = () => dispatch(driveActions.pickerChanged(null));

  const choose = () => {
    // This check is needed besides the disabled button, because the folder picker calls `choose`
    // directly through `onConfirm`.
    if (!choice?.allowed) return;
    if (picker.kind === 'save') {
      void dispatch(saveAttachmentsToDrive(choice.driveId, choice.parentId));
    } else if (choice.item) {
      // `picker` is a prop of this render, so its room can still be read after the store has been
      // cleared.
      close();
      // The thunk isn't awaited: the chat is selected as soon as its synchronous part has run.
      void dispatch(startDriveSendToChat(choice.item));
      const { roomId, roomName: name } = picker;
      const target = { kind: 'group', isPublic: false, photo: '', look: null, blockedReason: null } as const;
      // The picker's room ID is converted to a number for the forward target.
      dispatch(messageActionsActions.forwardTargetToggled({ ...target, roomId: Number(roomId), name }));
    }
  };
  return (
    <DriveDialogFrame
      icon="hard-drive"
      title={driveText(isSending ? 'from_drive' : 'save_to_drive')}
      size="lg"
      onClose={close}
      footer={
        <>
          <Button variant="default" onClick={close}>
            {driveText('cancel')}
          </Button>
          <Button disabled={!choice?.allowed} onClick={choose}>
            {driveText(isSending ? 'choose_file' : 'save_here')}
          </Button>
        </>
      }
    >
      {actionError && <DriveWarning>{actionError}</DriveWarning>}
      {initialDriveId ? (
        <DriveFolderPicker
          drives={offered}
          initialDriveId={initialDriveId}
          fileMode={isSending}
          onChange={setChoice}
          onConfirm={choose}
        />
      ) : (
        <p className={styles.note} role="status">
          <Spinner size={16} />
          {driveText('loading')}
        </p>
      )}
      <p className={styles.note}>{driveText(isSending ? 'send_access_note' : 'save_copy_note')}</p>
    </DriveDialogFrame>
  );
}

/**
 * The dialog that opens from a chat. The user chooses a drive file to send, or a folder in which to save files of a
 * message.
 */
export function DriveChatPicker() {
  // Without a picker nothing is rendered. Closing therefore unmounts the dialog, and the next one
  // starts with no choice.
  const picker = useSelector(({ drive }: RootState) => drive.picker);
  return picker && <ChatPickerDialog picker={picker} />;
}
