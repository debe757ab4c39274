import Quill, { Delta, type Range } from 'quill/core';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isTextField } from '../../foundation/inputGuard/writing';
import { installMarkdownShortcuts } from '../editor/installMarkdownShortcuts';
import { endUndoStepOnMove, noteKeyboard, rememberedSelection } from '../editor/noteEditorHelpers';
import { caretIn, restoreUndo, scrollBack } from '../editor/placeInNote';
import { installTypingOver } from '../editor/removeSelected';
import { leaveSelection, selectByMouse } from '../editor/selectByMouse';
import { withinLastUndoStep } from '../editor/withinLastUndoStep';
import type { PlaceInNote } from '../state/aiNotepadState';
import { changeOfLines } from './changeOfLines';
import { installRowPaste } from './installRowPaste';
import { ensureEditableLastLine, withoutLocked } from './lockedLines';
import styles from './OutlineEditor.module.css';
import { outlineEditorRegistry } from './outlineEditorRegistry';
import { blockMarks, linesFromEditorDocument, linesToEditorDocument, type OutlineLine } from './outlineLines';
import { preservePosition } from './preservePosition';
import { type KnownBlocks, reconcileLineIds } from './reconcileLineIds';

interface LineChip {
  label: string;
  title: string;
  onClick: () => void;
}

export interface OutlineEditorProps {
  lines: readonly OutlineLine[];
  /** The editor loads `lines` only when this value changes. */
  seedKey: string;
  /** True when the user can undo the change to the current `lines`, for example after a rewrite by the AI. */
  canUndoSeed?: boolean;
  canEdit: boolean;
  /** True when `canEdit` is false only because the computer is offline. The user can then finish what they are typing. */
  isOffline?: boolean;
  onChange: (lines: OutlineLine[]) => void;
  ariaLabel: string;
  /** True when the text can be bold or italic and contain links. Otherwise, such formatting is removed. */
  rich?: boolean;
  /**
   * The blocks that the server last confirmed. After each edit, the editor compares its lines with them to find out
   * which lines the user has changed.
   */
  known?: KnownBlocks;
  placeholder?: string;
  /** True when the user has just opened the editor to write. */
  autoFocus?: boolean;
  /** The user's cursor and scroll position when the editor was last closed. */
  place?: PlaceInNote | null;
  onLeft?: (editor: Quill) => void;
  /** Small buttons beside lines, keyed by line ID. */
  chips?: ReadonlyMap<string, LineChip>;
  /** Controls beside lines, such as the menu for rewriting a section. Keyed by line ID. */
  lineTools?: ReadonlyMap<string, ReactNode>;
  className?: string;
  id?: string;
}

/**
 * Updates the attributes that connect each line with its block. Null leaves a line unchanged. The user can undo the
 * update only if `source` is 'user'.
 */
function writeMarks(editor: Quill, lines: readonly (OutlineLine | null)[], source: 'silent' | 'user' = 'silent'): void {
  const change = new Delta();
  let passed = 0;
  for (const [index, line] of editor.getLines().entries()) {
    passed += line.length() - 1;
    const marked = lines[index];
    if (marked) {
      change.retain(passed).retain(1, blockMarks(marked));
      passed = 0;
    } else passed += 1;
  }
  if (change.ops.length > 0) editor.updateContents(change, source);
}

const elementOf = (editor: Quill, id: string): HTMLElement | null =>
  editor.root.querySelector(`[data-ai-id="${CSS.escape(id)}"]`);

/** Returns the distance of each line from the top of the editor, in pixels, keyed by line ID. */
function useLinePlaces(editor: Quill | null, ids: readonly string[]): Readonly<Record<string, number>> {
  const [places, setPlaces] = useState<Readonly<Record<string, number>>>({});
  const written = ids.join('\n');
  useLayoutEffect(() => {
    if (!editor) return;
    let frame = 0;
    let last = '';
    const measure = () => {
      frame = 0;
      const found = written.split('\n').flatMap((id) => {
        const element = id ? elementOf(editor, id) : null;
        return element ? [[id, element.offsetTop + editor.container.offsetTop] as const] : [];
      });
      const next = JSON.stringify(found);
      if (next !== last) setPlaces(Object.fromEntries(found));
      last = next;
    };
    const measureSoon = () => {
      frame ||= requestAnimationFrame(measure);
    };
    measure();
    const observer = new ResizeObserver(measureSoon);
    observer.observe(editor.root);
    editor.on('editor-change', measureSoon);
    return () => {
      cancelAnimationFrame(frame);
      observer.disconnect();
      editor.off('editor-change', measureSoon);
    };
  }, [editor, written]);
  return places;
}

/** Editor for text that the AI has written. It tracks to which block each line belongs, and who wrote the line. */
export function OutlineEditor(props: OutlineEditorProps) {
  const { lines, seedKey, canEdit, isOffline = false, ariaLabel, known, chips, lineTools, className = '', id } = props;
  const host = useRef<HTMLDivElement>(null);
  const [editor, setEditor] = useState<Quill | null>(null);
  const latest = useRef(props);
  latest.current = props;
  const loaded = useRef('');
  const [composed, setComposed] = useState(0);

  useLayoutEffect(() => {
    if (!host.current) return;
    const { rich = false, placeholder = '' } = latest.current;
    const quill = new Quill(host.current, {
      registry: outlineEditorRegistry(rich),
      placeholder,
      readOnly: true,
      modules: { history: { userOnly: true }, keyboard: noteKeyboard, uploader: { mimetypes: [] } },
    });
    quill.root.addEventListener('mousedown', leaveSelection);
    quill.root.addEventListener('mouseup', selectByMouse);
    endUndoStepOnMove(quill);
    installMarkdownShortcuts(quill);
    installRowPaste(quill);
    installTypingOver(quill);
    quill.on('composition-end', () => setComposed((count) => count + 1));
    // Remembers the cursor position for `onLeft`, because the keyboard focus is already elsewhere by then.
    quill.on('editor-change', () => void rememberedSelection(quill));
    let isMarking = false;
    quill.on('text-change', (change, before, source) => {
      if (source !== 'user' || isMarking) return;
      const allowed = withoutLocked(change, before);
      if (allowed) {
        quill.updateContents(change.invert(before), 'silent');
        quill.history.clear();
        quill.updateContents(allowed, 'user');
        return;
      }
      const { seedKey: newest, lines: newer } = latest.current;
      if (loaded.current !== newest) {
        // Others have changed the outline while a word was being composed, for example in Japanese. Their changes are
        // added now.
        quill.updateContents(change.transform(changeOfLines(before, newer), true), 'api');
        loaded.current = newest;
      }
      const read = linesFromEditorDocument(quill.getContents());
      const { known: blocks, onChange } = latest.current;
      if (!blocks) return onChange(read);
      // Quill sets `ignoreChange` while it reverts or repeats an edit.
      const reconciled = reconcileLineIds(read, blocks, quill.history.ignoreChange);
      const marked = reconciled.map((line, place) => (line === read[place] ? null : line));
      // Makes the line attributes part of the user's edit, so that undo restores them too.
      isMarking = true;
      withinLastUndoStep(quill, () => writeMarks(quill, marked, 'user'));
      isMarking = false;
      onChange(reconciled);
    });
    setEditor(quill);
    const element = host.current;
    return () => {
      latest.current.onLeft?.(quill);
      quill.off('text-change');
      quill.off('composition-end');
      element.replaceChildren();
      loaded.current = '';
      setEditor(null);
    };
  }, []);

  // Changes from the server wait while the user is composing a word, for example in Japanese, because loading them
  // would delete the word.
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run again when a word has been composed
  useLayoutEffect(() => {
    if (!editor || loaded.current === seedKey || editor.composition.isComposing) return;
    const { lines: newest, canUndoSeed = false } = latest.current;
    if (loaded.current) {
      // Updates only the text that differs, so that the user can still undo earlier edits.
      const before = editor.getContents();
      const change = changeOfLines(before, newest);
      if (canUndoSeed) {
        // Between two calls of `cutoff()`, the change becomes an undo step of its own.
        editor.history.cutoff();
        editor.history.record(change, before);
        editor.history.cutoff();
      }
      // Otherwise, Quill would change the undo steps as if a colleague had written the new text.
      editor.history.ignoreChange = canUndoSeed;
      preservePosition(editor, () => editor.updateContents(change, 'api'));
      editor.history.ignoreChange = false;
    } else {
      editor.setContents(linesToEditorDocument(newest), 'silent');
      editor.history.clear();
    }
    ensureEditableLastLine(editor);
    loaded.current = seedKey;
  }, [editor, seedKey, composed]);

  // Updates the authors of the lines, because the server may have changed them.
  useEffect(() => {
    if (!editor || !known || loaded.current !== seedKey) return;
    const sources = new Map(lines.map((line) => [line.id, line.source]));
    const shown = linesFromEditorDocument(editor.getContents());
    writeMarks(
      editor,
      shown.map((line) => {
        const source = sources.get(line.id);
        return source && source !== line.source ? { ...line, source } : null;
      }),
    );
  }, [editor, lines, known, seedKey]);

  // Cursor position to restore after editing was blocked for a moment, for example while the AI was writing.
  const left = useRef<Range | null>(null);
  useEffect(() => {
    const canType = canEdit || (isOffline && editor?.hasFocus() === true);
    if (!canType) left.current = editor?.hasFocus() ? editor.getSelection() : null;
    editor?.enable(canType);
    if (canType && left.current && document.activeElement === document.body)
      editor?.setSelection(left.current, 'silent');
    if (canType) left.current = null;
    editor?.root.setAttribute('role', 'textbox');
    editor?.root.setAttribute('aria-multiline', 'true');
    editor?.root.setAttribute('aria-label', ariaLabel);
  }, [editor, canEdit, isOffline, ariaLabel]);

  useEffect(() => {
    const { autoFocus, place } = latest.current;
    if (editor && autoFocus) editor.setSelection(editor.getLength() - 1, 0, 'silent');
    if (!editor || !place) return;
    scrollBack(editor, place);
    restoreUndo(editor, place);
    // If the AI has written the text only after the user's return, they may be in another text field by then.
    const isElsewhere = isTextField(document.activeElement);
    if (place.caret !== null && !isElsewhere) editor.setSelection(caretIn(editor, place), 0, 'silent');
  }, [editor]);

  const places = useLinePlaces(editor, [...(chips?.keys() ?? []), ...(lineTools?.keys() ?? [])]);
  const shownChips = [...(chips ?? [])].filter(([line]) => line in places);
  return (
    <div
      id={id}
      className={`${styles.outline} ${className}`}
      data-chips={shownChips.length > 0}
      data-tools={Boolean(lineTools?.size)}
    >
      <div ref={host} className={styles.text} />
      {shownChips.map(([line, { label, title, onClick }]) => (
        <button
          key={line}
          type="button"
          className={styles.chip}
          style={{ top: places[line] }}
          title={title}
          aria-label={title}
          onClick={onClick}
        >
          {label}
        </button>
      ))}
      {[...(lineTools ?? [])].map(
        ([line, tool]) =>
          line in places && (
            <div key={line} className={styles.tool} style={{ top: places[line] }}>
              {tool}
            </div>
          ),
      )}
    </div>
  );
}
