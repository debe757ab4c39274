/*
 * Shows a dialog in which the user picks another notebook for one note, or takes the note out of
 * its notebook. The outer component draws the frame, the title and the cancel button, and hands
 * its remaining props to an inner list that holds the typed filter text. That text narrows the
 * notebooks, and the result supplies both the buttons and the keys for moving between them with
 * the arrows. A choice by click or Enter goes out through onMove. The dialog doesn't close itself
 * after a choice, but stays open until the parent changes isOpen.
 */
import { Button } from '@mantine/core';
import { Check, FolderX, NotebookText } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { ReturnFocus } from '../../foundation/controls/ReturnFocus';
import { SearchField } from '../../foundation/controls/SearchField';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { useLast } from '../../foundation/controls/useLast';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadNotebook } from '../records/notebookRecords';
import { sameId } from '../records/sameId';
import { foldSearchText } from '../search/noteSearch';
import styles from './MoveToNotebookModal.module.css';

interface MoveToNotebookModalProps {
  isOpen: boolean;
  noteTitle: string | null | undefined;
  notebooks: readonly NotepadNotebook[];
  /** The notebook that contains the note. Null for none. */
  currentId: Id | null;
  /** Called with null to take the note out of its notebook. */
  onMove: (notebookId: Id | null) => void;
  onCancel: () => void;
}

function NotebookChoice({ notebooks, currentId, onMove }: Omit<MoveToNotebookModalProps, 'isOpen' | 'noteTitle'>) {
  const [typed, setTyped] = useState('');
  const query = foldSearchText(typed);
  // Only an explicit false excludes a notebook, so one without a canFile value can still be
  // chosen.
  const found = notebooks.filter(({ canFile, title }) => canFile !== false && foldSearchText(title).includes(query));
  const outside = { id: null, title: translator.__('ai_notepad_move_no_notebook') };
  // The entry for no notebook is offered only while nothing is searched for, so search results
  // contain only notebooks.
  const options: Array<{ id: Id | null; title: string }> = query ? found : [outside, ...found];
  // The current place is left out because its button is disabled and can't take the focus. The ID
  // null becomes the key "null", and the buttons below must build their keys with String(id) in
  // the same way.
  const choosable = options.filter(({ id }) => !sameId(id, currentId)).map(({ id }) => String(id));
  const { isTabStop, focusFirst, listProps } = useArrowKeys<HTMLDivElement>({ keys: choosable });

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'ArrowDown') focusFirst();
    else if (event.key === 'Enter' && !event.nativeEvent.isComposing) {
      // Searches the notebooks, not all options, so Enter can't take the note out of its notebook.
      // If the first match is the current notebook, the second one is used.
      const first = found.find(({ id }) => !sameId(id, currentId));
      if (first) onMove(first.id);
    } else return;
    // Other keys have returned by now and keep their normal effect in the field. Enter is consumed
    // even if no notebook matches.
    event.preventDefault();
  }

  return (
    <>
      <div className={styles.search}>
        <SearchField
          takesFocus
          value={typed}
          placeholder={translator.__('ai_notepad_move_filter')}
          onChange={setTyped}
          onClear={() => setTyped('')}
          onKeyDown={onKeyDown}
        />
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a list of options, of which one is selected */}
      <div className={styles.options} role="group" aria-label={translator.__('ai_notepad_move_filter')} {...listProps}>
        {options.map(({ id, title }) => {
          const isCurrent = sameId(id, currentId);
          return (
            <button
              key={String(id)}
              type="button"
              className={styles.option}
              data-arrow-row={isCurrent ? undefined : String(id)}
              tabIndex={isTabStop(String(id)) ? 0 : -1}
              aria-pressed={isCurrent}
              disabled={isCurrent}
              onClick={onSingleClick(() => onMove(id))}
            >
              <Icon icon={id === null ? FolderX : NotebookText} size={16} />
              <span dir="auto">{title}</span>
              {isCurrent && <Icon icon={Check} size={16} />}
            </button>
          );
        })}
        {!found.length && (query || !notebooks.length) && (
          <p className={styles.none} role="status">
            {notebooks.length
              ? translateFormat('ai_notepad_move_none_match', { query: typed.trim() })
              : translator.__('ai_notepad_move_no_notebooks')}
          </p>
        )}
      </div>
    </>
  );
}

export function MoveToNotebookModal({ isOpen, noteTitle, ...choice }: MoveToNotebookModalProps) {
  // A title of only spaces is empty after trimming, so it also gets the text for untitled notes.
  const title = useLast(isOpen ? noteTitle?.trim() || translator.__('ai_notepad_untitled_note') : null) ?? '';
  return (
    <Dialog
      opened={isOpen}
      onClose={choice.onCancel}
      title={<span dir="auto">{translateFormat('ai_notepad_move_title', { title })}</span>}
    >
      <ReturnFocus />
      <NotebookChoice {...choice} />
      <div className={dialog.buttons}>
        <Button variant="default" onClick={choice.onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
      </div>
    </Dialog>
  );
}
