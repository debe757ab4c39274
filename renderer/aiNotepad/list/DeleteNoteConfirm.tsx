import { Button } from '@mantine/core';
import { useDispatch } from 'react-redux';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { useLast } from '../../foundation/controls/useLast';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { deleteMeetingAsync } from './deleteMeetingAsync';

interface DeleteNoteConfirmProps {
  /** Null while the dialog is closed. */
  meetingId: Id | null;
  onClose: () => void;
}

/** Asks before a deletion that can't be undone: while offline, or if only this device has the note. */
export function DeleteNoteConfirm({ meetingId, onClose }: DeleteNoteConfirmProps) {
  const dispatch: AppDispatch = useDispatch();
  const asked = useLast(meetingId);
  function confirm(): void {
    onClose();
    // `deleteMeetingAsync` has already shown the error, so it is ignored here.
    if (asked !== null) void dispatch(deleteMeetingAsync(asked)).catch(() => undefined);
  }
  return (
    <Dialog opened={meetingId !== null} onClose={onClose} title={translator.__('ai_notepad_delete_note_title')}>
      <div className={dialog.body}>{translator.__('ai_notepad_delete_note_confirm')}</div>
      <div className={dialog.buttons}>
        <Button variant="default" data-autofocus onClick={onClose}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button color="red" onClick={onSingleClick(confirm)}>
          {translator.__('ai_notepad_delete')}
        </Button>
      </div>
    </Dialog>
  );
}
