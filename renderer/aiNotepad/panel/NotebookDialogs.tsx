/*
 * Shows at most one of four dialogs about notebooks, chosen by `question`, which belongs to the
 * parent. Closing only reports null through `onAsk`, so a dialog disappears when the parent passes
 * the new value back. Creating and leaving wait for their thunks and close the dialog only on
 * success, while deleting closes it first. The only state kept here is whether a request to leave
 * is running.
 */
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import { RemoveAccessDialog } from '../detail/RemoveAccessDialog';
import { DeleteNotebookDialog } from '../navigation/DeleteNotebookDialog';
import { leaveNotebookMessage } from '../navigation/leaveNotebookMessage';
import { NewNotebookDialog } from '../navigation/NewNotebookDialog';
import { ShareNotebookModal } from '../navigation/ShareNotebookModal';
import { deleteNotebookAsync } from '../notebooks/changeNotebook';
import { createNotebook } from '../notebooks/notebookThunks';
import type { NotepadNotebook } from '../records/notebookRecords';
import { leaveNotebook } from '../sharing/notebookMembers';

/** The open dialog about a notebook. */
export type NotebookQuestion = { kind: 'new' } | { kind: 'delete' | 'share' | 'leave'; notebook: NotepadNotebook };

interface NotebookDialogsProps {
  question: NotebookQuestion | null;
  onAsk: (question: NotebookQuestion | null) => void;
  onCreated: (notebook: NotepadNotebook) => void;
}

export function NotebookDialogs({ question, onAsk, onCreated }: NotebookDialogsProps) {
  const dispatch: AppDispatch = useDispatch();
  const notebooks = useSelector(({ aiNotepad }: RootState) => aiNotepad.notebooks.items);
  const isOnline = useSelector(selectIsOnline);
  const [isLeaving, setLeaving] = useState(false);
  const close = () => onAsk(null);
  // Returns the notebook only to the dialog that was asked for. With a `share` question,
  // `notebookOf('delete')` and `notebookOf('leave')` are null, so those dialogs get no notebook.
  const notebookOf = (kind: NotebookQuestion['kind']) =>
    question && question.kind === kind && 'notebook' in question ? question.notebook : null;
  const left = notebookOf('leave');

  async function create(title: string): Promise<NotepadNotebook | null> {
    const notebook = await dispatch(createNotebook(title));
    // Without a notebook, the dialog stays open and neither `onCreated` nor the success message
    // follows.
    if (!notebook) return null;
    close();
    onCreated(notebook);
    showToast('ai_notepad_new_notebook_created', 'success');
    return notebook;
  }

  async function leave(): Promise<void> {
    if (!left || isLeaving) return;
    setLeaving(true);
    const isLeft = await dispatch(leaveNotebook(left.id));
    // Also reset when leaving didn't work. The dialog is then still open, and the user can confirm
    // again.
    setLeaving(false);
    if (isLeft) close();
  }

  return (
    <>
      <NewNotebookDialog
        isOpen={question?.kind === 'new'}
        isOnline={isOnline}
        existingTitles={notebooks.map(({ title }) => title)}
        onCreate={create}
        onCancel={close}
      />
      <DeleteNotebookDialog
        notebook={notebookOf('delete')}
        onConfirm={({ id }) => {
          // The ID comes from the argument, not from `question`, so the dialog can close before
          // the notebook is deleted.
          close();
          void dispatch(deleteNotebookAsync(id));
        }}
        onCancel={close}
      />
      <ShareNotebookModal notebook={notebookOf('share')} onClose={close} />
      <RemoveAccessDialog
        isOpen={left !== null}
        message={left ? leaveNotebookMessage(left.leaveFiledCount) : ''}
        busy={isLeaving}
        onConfirm={() => void leave()}
        onCancel={close}
      />
    </>
  );
}
