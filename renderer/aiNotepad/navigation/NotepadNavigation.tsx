/*
 * Draws the side column of the notepad, with the built-in views, the notebooks, the further pages
 * and, in the footer, the settings. The selection and the notebooks come in through props and
 * clicks go out through callbacks, so local state holds just the notebook whose menu is open and
 * the ID of the one being renamed. Choosing to rename swaps that notebook's row for a text field
 * until the field reports its end. Since a row goes away while it is renamed or when its notebook
 * is removed, a ref read by an effect handles the focus in the first case and useFocusAfterRemoval
 * in the second.
 */
import { VisuallyHidden } from '@mantine/core';
import { NotebookPen } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { useLast } from '../../foundation/controls/useLast';
import { PlaceRow } from '../../foundation/places/PlaceRow';
import { PlacesHeading, PlacesNav } from '../../foundation/places/PlacesNav';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { useFocusAfterRemoval } from '../controls/useFocusAfterRemoval';
import { type ListSelection, sameListSelection } from '../list/listViewStorage';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { MenuAnchor } from './menuAnchors';
import { NotebookRenameField } from './NotebookRenameField';
import { NotebookRow } from './NotebookRow';
import { NotepadContextMenu } from './NotepadContextMenu';
import styles from './NotepadNavigation.module.css';
import { type NotebookActions, notebookMenuItems } from './notebookMenuItems';
import { type NotepadPlace, notepadSettings, notepadSurfaces, notepadViews } from './notepadViews';

interface NotepadNavigationProps extends NotebookActions {
  selection: ListSelection;
  notebooks: readonly NotepadNotebook[];
  /** True until the notebooks have been loaded. */
  notebooksPending?: boolean;
  canCreateNotebook: boolean;
  /**
   * Counts as true when absent. False takes renaming away from the row and disables menu entries
   * that don't work offline, but the menu can still be opened.
   */
  canEditNotebooks?: boolean;
  onSelect: (selection: ListSelection) => void;
  onNewNotebook: () => void;
  onCollapse: () => void;
  onDropNote?: (noteId: string, notebookId: Id) => void;
}

const Heading = ({ label }: { label: string }) => <PlacesHeading text={translator.__(label)} />;

export function NotepadNavigation(props: NotepadNavigationProps) {
  const { selection, notebooks, notebooksPending = false, canCreateNotebook, canEditNotebooks = true } = props;
  const { onSelect, onNewNotebook, onCollapse, onDropNote, onRenameNotebook } = props;
  const [menu, setMenu] = useState<{ notebook: NotepadNotebook; anchor: MenuAnchor } | null>(null);
  const [renamingId, setRenamingId] = useState<Id | null>(null);
  const column = useRef<HTMLElement>(null);
  // Searches within this column only. CSS.escape keeps quotes and other special characters in an
  // ID from breaking the selector, and nothing happens if no row matches.
  const focusNotebook = (id: string) =>
    column.current?.querySelector<HTMLElement>(`[data-notebook="${CSS.escape(id)}"]`)?.focus();
  const noteRemoved = useFocusAfterRemoval(
    notebooks.map(({ id }) => String(id)),
    focusNotebook,
  );
  // ID of the notebook whose rename field was closed by keyboard, kept until its row is back. It
  // is a ref because setting it must not cause a render.
  const renamedByKey = useRef<Id | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the row has replaced the rename field
  useEffect(() => {
    // Read and cleared on every run, so that an ID left from one rename can't move the focus after
    // a later one. Effects run after React has updated the page, so the row can be found by then.
    const id = renamedByKey.current;
    renamedByKey.current = null;
    if (renamingId === null && id !== null) focusNotebook(String(id));
  }, [renamingId]);

  // Reports the ID before `ask` runs, so that the focus hook already knows it when the notebook
  // leaves the list. `ask` is the menu entry's own action.
  function remove({ id }: NotepadNotebook, ask: () => void): void {
    noteRemoved(String(id));
    ask();
  }
  const shownMenu = useLast(menu);
  // The entries follow shownMenu, while the anchor further down follows `menu`, which is null as
  // soon as the menu closes. The danger entries, leave and delete, are wrapped so that remove()
  // runs first.
  const menuItems = shownMenu
    ? notebookMenuItems(shownMenu.notebook, props, {
        canEdit: canEditNotebooks,
        onStartRename: () => setRenamingId(shownMenu.notebook.id),
      }).map((item) => (item.danger ? { ...item, onSelect: () => remove(shownMenu.notebook, item.onSelect) } : item))
    : [];
  // Only the number of entries matters here, so a dummy rename callback will do. canEdit can
  // disable entries but doesn't remove them, so its value has no effect on the result.
  const hasMenu = (notebook: NotepadNotebook) =>
    notebookMenuItems(notebook, props, { canEdit: true, onStartRename: () => undefined }).length > 0;

  const drawPlace = ({ selection: place, label, icon }: NotepadPlace) => (
    <PlaceRow
      key={label}
      icon={<Icon icon={icon} size={16} />}
      label={translator.__(label)}
      isCurrent={sameListSelection(place, selection)}
      onClick={() => onSelect(place)}
    />
  );

  const drawNotebook = (notebook: NotepadNotebook) => {
    const { id, title, canFile } = notebook;
    // Compared as strings, so that 1 and "1" mean the same notebook.
    if (String(id) === String(renamingId))
      return (
        <NotebookRenameField
          key={id}
          title={title}
          onEnd={(renamed, byKey) => {
            // Must be set before the state changes, because the effect that follows reads it. When
            // the field is closed in another way, the ref stays null and the focus is left alone.
            if (byKey) renamedByKey.current = id;
            setRenamingId(null);
            // With null, the field closes and no rename is requested.
            if (renamed !== null) onRenameNotebook?.(id, renamed);
          }}
        />
      );
    const place = { kind: 'notebook', id } as const;
    return (
      <NotebookRow
        key={id}
        notebook={notebook}
        isCurrent={sameListSelection(place, selection)}
        isMenuOpen={menu !== null && String(menu.notebook.id) === String(id)}
        onSelect={() => onSelect(place)}
        onOpenMenu={hasMenu(notebook) ? (anchor) => setMenu({ notebook, anchor }) : undefined}
        onStartRename={onRenameNotebook && canEditNotebooks ? () => setRenamingId(id) : undefined}
        onDropNote={onDropNote && canFile !== false ? (noteId) => onDropNote(noteId, id) : undefined}
      />
    );
  };

  const newTitle = canCreateNotebook ? 'ai_notepad_nav_new_notebook' : 'ai_notepad_new_notebook_offline';
  // The placeholders need both a pending load and an empty list, so notebooks that are already
  // there stay visible during loading.
  return (
    <PlacesNav
      ref={column}
      label={translator.__('ai_notepad_nav_label')}
      icon={<Icon icon={NotebookPen} />}
      title={translator.__('ai_notepad_title')}
      hideLabel={translator.__('ai_notepad_hide_nav')}
      onHide={onCollapse}
      footer={drawPlace(notepadSettings)}
    >
      <Heading label="ai_notepad_nav_group_views" />
      {notepadViews.map(drawPlace)}
      <div className={styles.withButton}>
        <Heading label="ai_notepad_nav_group_notebooks" />
        <button
          type="button"
          className={controls.wordButton}
          disabled={!canCreateNotebook}
          title={translator.__(newTitle)}
          onClick={onNewNotebook}
        >
          {translator.__('ai_notepad_nav_new')}
        </button>
      </div>
      {notebooksPending && !notebooks.length && (
        <div className={styles.placeholders} aria-busy="true">
          <VisuallyHidden>{translator.__('ai_notepad_loading_notebooks')}</VisuallyHidden>
          <span />
          <span />
        </div>
      )}
      {notebooks.map(drawNotebook)}
      <Heading label="ai_notepad_nav_group_more" />
      {notepadSurfaces.map(drawPlace)}
      <NotepadContextMenu
        anchor={menu?.anchor ?? null}
        items={menuItems}
        label={translator.__('ai_notepad_notebook_menu_label')}
        onClose={() => setMenu(null)}
      />
    </PlacesNav>
  );
}
