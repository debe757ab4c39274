import { NotebookText } from 'lucide-react';
import { type DragEvent, type KeyboardEvent, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { PlaceCount, PlaceRow } from '../../foundation/places/PlaceRow';
import type { NotepadNotebook } from '../records/notebookRecords';
import { isContextMenuKey, keyboardMenuAnchor, type MenuAnchor } from './menuAnchors';
import { isNoteDrag, noteDragType } from './noteDrag';

interface NotebookRowProps {
  notebook: NotepadNotebook;
  isCurrent: boolean;
  isMenuOpen: boolean;
  onSelect: () => void;
  /** Undefined when the notebook's menu would be empty. */
  onOpenMenu?: (anchor: MenuAnchor) => void;
  onStartRename?: () => void;
  /** Undefined when notes can't be moved into this notebook. */
  onDropNote?: (noteId: string) => void;
}

/** A notebook in the navigation. Notes can be dropped on it. */
export function NotebookRow(props: NotebookRowProps) {
  const { notebook, isCurrent, isMenuOpen, onSelect, onOpenMenu, onStartRename, onDropNote } = props;
  const { title, noteCount } = notebook;
  const [isTarget, setTarget] = useState(false);

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    if (isContextMenuKey(event) && onOpenMenu) onOpenMenu(keyboardMenuAnchor(event.currentTarget));
    else if (event.key === 'F2' && onStartRename) onStartRename();
    else return;
    event.preventDefault();
  }

  const drops = onDropNote && {
    onDragOver(event: DragEvent) {
      if (!isNoteDrag(event)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'move';
      setTarget(true);
    },
    onDragLeave: () => setTarget(false),
    onDrop(event: DragEvent) {
      if (!isNoteDrag(event)) return;
      event.preventDefault();
      setTarget(false);
      const noteId = event.dataTransfer.getData(noteDragType);
      if (noteId) onDropNote(noteId);
    },
  };

  return (
    <PlaceRow
      icon={<Icon icon={NotebookText} size={16} />}
      label={title}
      isCurrent={isCurrent}
      aria-haspopup={onOpenMenu ? 'menu' : undefined}
      aria-expanded={onOpenMenu ? isMenuOpen : undefined}
      data-drop-target={isTarget || undefined}
      data-notebook={notebook.id}
      onClick={onSelect}
      onKeyDown={onKeyDown}
      onContextMenu={
        onOpenMenu &&
        ((event) => {
          event.preventDefault();
          // The menu key fires `contextmenu` too, but `onKeyDown` has already opened the menu. The button alone doesn't
          // show this, because Ctrl+click on macOS is a click with the left button.
          if (event.button === 2 || !isMenuOpen)
            onOpenMenu({ x: event.clientX, y: event.clientY, returnFocusTo: event.currentTarget });
        })
      }
      {...drops}
    >
      {noteCount !== undefined && noteCount > 0 && <PlaceCount>{noteCount}</PlaceCount>}
    </PlaceRow>
  );
}
