/*
 * Shows a search field above a list of notes and reports the one the user picks. It holds neither
 * the query nor the results: the caller passes both in and changes them through the callbacks.
 * Arrow Down leads from the field into the list, and Enter picks the first note without leaving
 * the field. While `busyId` is set, the field is read-only and the notes can't be picked.
 */
import { Button } from '@mantine/core';
import { Pin } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { SearchField } from '../../foundation/controls/SearchField';
import { Spinner } from '../../foundation/controls/Spinner';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import styles from './AddToNoteDialog.module.css';

interface AddToNoteDialogProps {
  /**
   * Shown in the given order, which also decides what Enter picks.
   */
  notes: readonly NotepadMeeting[];
  query: string;
  onQueryChange: (query: string) => void;
  /**
   * Notes found so far stay visible and can be picked during a search.
   */
  searching?: boolean;
  /** ID of the note to which the message is being added. */
  busyId?: Id | null;
  onPick: (id: Id) => void;
  onCancel: () => void;
}

/**
 * The status line appears below the notes during a search, and alone when there are none. Its text
 * then depends on the query: with only spaces in the field it says that there are no notes, not
 * that none were found.
 */
function Choice(props: Omit<AddToNoteDialogProps, 'onCancel'>) {
  const { notes, query, onQueryChange, searching = false, busyId = null, onPick } = props;
  // One busy note blocks all of them, but only its own row gets the spinner. That row is found by
  // comparing the IDs as strings, so `5` and `"5"` are the same note.
  const isBusy = busyId !== null;
  const { isTabStop, focusFirst, listProps } = useArrowKeys<HTMLUListElement>({ keys: notes.map(({ id }) => id) });
  const label = translator.__('notepad_add_to_note_title');

  function onKeyDown(event: KeyboardEvent): void {
    // Enter also confirms a word that is being composed, for example in Japanese. That press must
    // not pick a note.
    const isEnter = event.key === 'Enter' && !event.nativeEvent.isComposing;
    if (event.key !== 'ArrowDown' && !isEnter) return;
    // Reached only for Arrow Down and a real Enter, so all other keys keep their usual effect in
    // the field. With an empty list or a busy note, Enter does nothing.
    event.preventDefault();
    const [first] = notes;
    if (!isEnter) focusFirst();
    else if (first && !isBusy) onPick(first.id);
  }

  return (
    <>
      <div className={styles.search}>
        <SearchField
          takesFocus
          isReadOnly={isBusy}
          value={query}
          placeholder={translator.__('ai_notepad_search_notes')}
          onChange={onQueryChange}
          onClear={() => onQueryChange('')}
          onKeyDown={onKeyDown}
        />
      </div>
      <div className={styles.found}>
        {notes.length > 0 && (
          <ul className={styles.notes} aria-label={label} {...listProps}>
            {notes.map((note) => (
              <li key={note.id}>
                <button
                  type="button"
                  className={styles.note}
                  data-arrow-row={note.id}
                  tabIndex={isTabStop(note.id) ? 0 : -1}
                  disabled={isBusy}
                  onClick={onSingleClick(() => onPick(note.id))}
                >
                  {isMeetingPinned(note) && <Icon icon={Pin} size={14} />}
                  <span dir="auto">
                    {note.title?.trim() || <em>{translator.__('notepad_untitled_note')}</em>}
                    {note.excerpt?.trim() && <small>{note.excerpt.trim()}</small>}
                  </span>
                  {String(busyId) === String(note.id) && <Spinner size={16} />}
                </button>
              </li>
            ))}
          </ul>
        )}
        {(searching || !notes.length) && (
          <p className={styles.status} role="status">
            {searching && <Spinner size={14} />}
            {translator.__(
              searching
                ? 'ai_notepad_search_all_notes'
                : query.trim()
                  ? 'notepad_add_to_note_none_found'
                  : 'notepad_add_to_note_empty',
            )}
          </p>
        )}
      </div>
    </>
  );
}

/**
 * `busyId` disables the Cancel button but not `onClose`, so the caller has to expect `onCancel`
 * even while a message is being added.
 */
export function AddToNoteDialog({ onCancel, ...choice }: AddToNoteDialogProps) {
  return (
    <Dialog opened onClose={onCancel} title={translator.__('notepad_add_to_note_title')}>
      <Choice {...choice} />
      <div className={dialog.buttons}>
        <Button variant="default" disabled={choice.busyId != null} onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
      </div>
    </Dialog>
  );
}
