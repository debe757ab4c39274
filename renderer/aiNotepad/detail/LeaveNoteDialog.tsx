/*
 * Asks users to confirm that they give up their access, then dispatches `leaveMeeting` and closes
 * the dialog only if that succeeds. `RemoveAccessDialog` draws the question, while the busy state
 * and the choice of message are kept here.
 */
import { useState } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { NotepadMeeting } from '../records/meetingRecords';
import { leaveMeeting } from '../sharing/meetingMembers';
import { RemoveAccessDialog } from './RemoveAccessDialog';

interface LeaveNoteDialogProps {
  meeting: NotepadMeeting;
  isOpen: boolean;
  onClose: () => void;
}

/** Dialog in which users remove their own access to a note. */
export function LeaveNoteDialog({ meeting, isOpen, onClose }: LeaveNoteDialogProps) {
  const dispatch: AppDispatch = useDispatch();
  const [isBusy, setBusy] = useState(false);
  async function leave(): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    const hasLeft = await dispatch(leaveMeeting(meeting.id));
    // Reset for either result: if `hasLeft` is false, the dialog stays open and the user can try
    // again.
    setBusy(false);
    if (hasLeft) onClose();
  }
  // Leaving may not end all access, so the message then names the notebook. Without a notebook
  // record, the name is an empty string.
  const message = meeting.leave_keeps_notebook_access
    ? translateFormat('ai_notepad_leave_note_keeps_notebook', { notebook: meeting.notebook?.name ?? '' })
    : translator.__('ai_notepad_leave_note_confirm');
  return (
    <RemoveAccessDialog
      isOpen={isOpen}
      message={message}
      busy={isBusy}
      onConfirm={() => void leave()}
      onCancel={onClose}
    />
  );
}
