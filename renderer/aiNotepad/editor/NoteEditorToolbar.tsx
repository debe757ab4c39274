/*
 * Draws the controls that format a note and passes each press to the Quill editor or to the owner
 * of the toolbar. The editor's state comes in through props and decides what is pressed, disabled
 * or selected; nothing is stored here. Undo, redo, line styles, tables and simple formats change
 * the editor directly, while links and picked images go out through callbacks. Mouse presses on
 * the buttons leave the focus in the editor, so a command still meets the user's selection.
 */
import { NativeSelect } from '@mantine/core';
import {
  Bold,
  Highlighter,
  ImagePlus,
  Italic,
  Link2,
  List,
  ListChecks,
  ListOrdered,
  type LucideIcon,
  Redo2,
  Table2,
  Underline,
  Undo2,
} from 'lucide-react';
import type Quill from 'quill/core';
import { type MouseEvent, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import styles from './NoteEditor.module.css';
import { hasFormat, insertTable, type LineStyle, setLineStyle, styleOf, toggleFormat } from './noteCommands';
import { noteToolbarGroups } from './noteEditorHelpers';
import { traceFilePicker } from './traceFilePicker';
import type { EditorState } from './useEditorState';

/**
 * The keys must match the labels in `noteToolbarGroups`. A label without an entry here gets the
 * `Bold` icon.
 */
const icons: Record<string, LucideIcon> = {
  shortcut_fixed_format_bold: Bold,
  shortcut_fixed_format_italic: Italic,
  ai_notepad_format_underline: Underline,
  ai_notepad_markdown_bullet: List,
  ai_notepad_markdown_numbered: ListOrdered,
  ai_notepad_markdown_checklist: ListChecks,
  ai_notepad_format_table: Table2,
  ai_notepad_format_highlight: Highlighter,
  ai_notepad_format_link: Link2,
};

/**
 * The browser moves the focus on mousedown, not on click. Preventing that keeps the cursor in the
 * note, and the click still arrives.
 */
const keepFocus = (event: MouseEvent) => event.preventDefault();

interface ToolButtonProps {
  icon: LucideIcon;
  label: string;
  /**
   * If undefined, `aria-pressed` is left out, and screen readers announce a plain button instead
   * of a toggle.
   */
  isOn?: boolean;
  disabled?: boolean;
  onClick: (event: MouseEvent) => void;
}

function ToolButton({ icon, label, isOn, disabled = false, onClick }: ToolButtonProps) {
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${styles.tool}`}
      title={label}
      aria-label={label}
      aria-pressed={isOn}
      disabled={disabled}
      onMouseDown={keepFocus}
      onClick={onClick}
    >
      <Icon icon={icon} size={18} />
    </button>
  );
}

function ImageButton({ onPick }: { onPick: (files: File[]) => void }) {
  const input = useRef<HTMLInputElement>(null);
  // The file input is hidden, so the button opens the file dialog by clicking the input from code.
  const choose = () => {
    if (!input.current) return;
    traceFilePicker('notepad-insert-image', input.current);
    input.current.click();
  };
  return (
    <>
      <ToolButton icon={ImagePlus} label={translator.__('ai_notepad_insert_image')} onClick={choose} />
      <input
        ref={input}
        type="file"
        hidden
        accept="image/png,image/jpeg,image/gif,image/webp"
        onChange={({ target }) => {
          // Passes on one file at most. The copy into an array must come before the reset below,
          // which empties the input's file list.
          onPick([...(target.files ?? [])].slice(0, 1));
          // Without this reset, picking the same file twice in a row would fire no second change
          // event.
          target.value = '';
        }}
      />
    </>
  );
}

/**
 * In menu order. The values are those that `styleOf` returns and `setLineStyle` takes; the empty
 * string is body text.
 */
const styleKeys: [LineStyle, key: string][] = [
  ['1', 'ai_notepad_style_heading_1'],
  ['2', 'ai_notepad_style_heading_2'],
  ['3', 'ai_notepad_style_heading_3'],
  ['', 'ai_notepad_style_body'],
  ['blockquote', 'ai_notepad_style_quote'],
];

interface NoteEditorToolbarProps {
  visible: boolean;
  editor: Quill | null;
  state: EditorState | null;
  onImages: (files: File[]) => void;
  onLink: () => void;
}

/**
 * In the title line, the menu shows heading 1 whatever the formats say, and it is locked. Undo and
 * redo do without `onSingleClick`, so two fast clicks take two steps, while a double click on a
 * format counts once.
 */
export function NoteEditorToolbar({ visible, editor, state, onImages, onLink }: NoteEditorToolbarProps) {
  if (!visible || !editor || !state) return null;
  const { formats, canUndo, canRedo, isInTitle } = state;
  // A cell can't be a heading, a quote or a list item. Its text would move out of the table.
  const isInTable = Boolean(formats.table);
  // Links need an address first, so the owner handles them. A table is inserted anew with each
  // press, which is why its button has no pressed state.
  const press = (format: string, value?: string) => {
    if (format === 'link') onLink();
    else if (format === 'table') insertTable(editor);
    else toggleFormat(editor, format, value);
  };
  return (
    <div role="toolbar" aria-label={translator.__('ai_notepad_text_style')} className={styles.toolbar}>
      <span className={styles.group}>
        <ToolButton
          icon={Undo2}
          label={translator.__('undo_action')}
          disabled={!canUndo}
          onClick={() => editor.history.undo()}
        />
        <ToolButton
          icon={Redo2}
          label={translator.__('redo_action')}
          disabled={!canRedo}
          onClick={() => editor.history.redo()}
        />
      </span>
      <NativeSelect
        size="xs"
        className={styles.style}
        aria-label={translator.__('ai_notepad_text_style')}
        value={isInTitle ? '1' : styleOf(formats)}
        disabled={isInTitle || isInTable}
        onChange={({ target }) => setLineStyle(editor, target.value as LineStyle)}
        data={styleKeys.map(([value, key]) => ({ value, label: translator.__(key) }))}
      />
      {noteToolbarGroups.map((group, place) => (
        <span key={group[0]?.label} className={styles.group}>
          {group.map(({ format, value, label }) => (
            <ToolButton
              key={label}
              icon={icons[label] ?? Bold}
              label={translator.__(label)}
              disabled={format === 'list' && isInTable}
              isOn={format === 'table' ? undefined : hasFormat(formats, format, value)}
              onClick={onSingleClick(() => press(format, value))}
            />
          ))}
          {place === 0 && <ImageButton onPick={onImages} />}
        </span>
      ))}
    </div>
  );
}
