/*
 * Shows `RenameField` in the layout of a navigation row, with the same icon and size as
 * `NotebookRow`, so that the list keeps its look during renaming. It holds no state: the result
 * goes straight to the parent's `onEnd`.
 */
import { NotebookText } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import places from '../../foundation/places/places.module.css';
import { translator } from '../../foundation/text/translator';
import { RenameField } from '../controls/RenameField';
import { maxNotebookTitleChars } from '../noteText/noteTitles';

interface NotebookRenameFieldProps {
  title: string;
  onEnd: (title: string | null, byKey: boolean) => void;
}

/** Replaces the row of a notebook while it is being renamed. */
export function NotebookRenameField({ title, onEnd }: NotebookRenameFieldProps) {
  return (
    <div className={places.row}>
      <Icon icon={NotebookText} size={16} />
      <RenameField
        value={title}
        label={translator.__('ai_notepad_rename_notebook_label')}
        maxLength={maxNotebookTitleChars}
        onEnd={onEnd}
      />
    </div>
  );
}
