/*
 * Asks the user to confirm the deletion of a notebook, and deletes nothing itself. The parent
 * opens the dialog by passing a notebook and closes it by passing null. The text depends on the
 * notebook's note count, and confirming hands that same notebook to `onConfirm`.
 */
import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { useLast } from '../../foundation/controls/useLast';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { NotepadNotebook } from '../records/notebookRecords';

interface DeleteNotebookDialogProps {
  /** Null while the dialog is closed. */
  notebook: NotepadNotebook | null;
  onConfirm: (notebook: NotepadNotebook) => void;
  onCancel: () => void;
}

/** Says what happens to the notes of a deleted notebook. */
export function deleteNotebookBody(count: number | undefined): string {
  const key = 'ai_notepad_delete_notebook_body';
  // An unknown count isn't treated as 0, because the text for an empty notebook could then hide
  // that notes are affected.
  if (count === undefined) return translator.__(`${key}_unknown`);
  const ofFew = new Map([
    [0, `${key}_empty`],
    [1, `${key}_one`],
  ]);
  // For example, a count of 1 finds the `_one` text, while 7 isn't in the map and takes the plain
  // key with the number filled in.
  return translateFormat(ofFew.get(count) ?? key, { count });
}

export function DeleteNotebookDialog({ notebook, onConfirm, onCancel }: DeleteNotebookDialogProps) {
  // Keeps the title and count in the text after `notebook` has become null, while the dialog
  // closes.
  const asked = useLast(notebook);
  return (
    <Dialog
      opened={notebook !== null}
      onClose={onCancel}
      title={
        <span dir="auto">{translateFormat('ai_notepad_delete_notebook_title', { notebook: asked?.title ?? '' })}</span>
      }
    >
      <div className={dialog.body}>{deleteNotebookBody(asked?.noteCount)}</div>
      <div className={dialog.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button color="red" onClick={onSingleClick(() => asked && onConfirm(asked))}>
          {translator.__('ai_notepad_delete_notebook_confirm')}
        </Button>
      </div>
    </Dialog>
  );
}
