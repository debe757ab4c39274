import type Quill from 'quill';
import type { Parchment, Range } from 'quill';
import type { Context } from 'quill/modules/keyboard';
import { removeSelected } from './removeSelected';

/** Lets Tab indent a list item wherever the cursor is in it. Quill would do so only at the start of the item. */
const changeIndent = (by: '+1' | '-1') => ({
  handler(this: { quill: Quill }, _range: Range, { collapsed, offset, format }: Context) {
    if (collapsed && offset > 0 && !format.list) return true;
    this.quill.history.cutoff();
    this.quill.format('indent', by, 'user');
    return false;
  },
});

/** Keys of notes and outlines. `createNoteQuill` adds those that only notes need. */
export const noteKeyboard = {
  bindings: {
    // Without Quill's binding for tab characters, Tab moves the keyboard focus out of the text, which users without a
    // mouse need. Tab still has its own effect in lists, code and tables, and at the start of quotes.
    tab: null,
    indent: changeIndent('+1'),
    outdent: changeIndent('-1'),
    // Quill adds this key only on Windows, but other text fields also accept it on Linux.
    redo: {
      key: 'y',
      shortKey: true,
      handler(this: { quill: Quill }) {
        this.quill.history.redo();
        return false;
      },
    },
    remove: {
      key: ['Backspace', 'Delete'],
      collapsed: false,
      handler(this: { quill: Quill }, range: Range) {
        removeSelected(this.quill, range);
        this.quill.focus();
        return false;
      },
    },
    // When Delete joins two lines, the joined line keeps the format of the first. With Quill, a title would become a list
    // item if there is a list below it. A line above a table isn't joined with the first cell.
    join: {
      key: 'Delete',
      collapsed: true,
      handler(this: { quill: Quill }, { index }: Range, { line, offset }: Context) {
        if (offset === 0 || offset < line.length() - 1 || index === this.quill.getLength() - 1) return true;
        removeSelected(this.quill, { index, length: 1 } as Range);
        return false;
      },
    },
    // When the user presses Enter while text is selected, the new line gets the formats of the first selected line.
    // Quill would only use those that all selected lines share.
    part: {
      key: 'Enter',
      shiftKey: null,
      collapsed: false,
      handler(this: Keyboard, range: Range, context: Context) {
        this.handleEnter(range, { ...context, format: context.line.formats() });
      },
    },
    // While text is selected, the browser handles the arrow keys. At the end of a line, Quill would move the cursor into
    // the next line if that is empty.
    'embed left': { collapsed: true },
    'embed right': { collapsed: true },
    'embed right shift': { collapsed: true },
    // Quill would put the moving end of the selection on the right. Pressing Shift+Left again would then undo the selection
    // of an empty line or an image.
    'embed left shift': null,
  },
};

export const highlightColour = '#fff6e7';

interface NoteToolbarButton {
  format: string;
  value?: string;
  label: string;
}

const button = (format: string, label: string, value?: string): NoteToolbarButton => ({
  format,
  label,
  ...(value && { value }),
});

export const noteToolbarGroups: ReadonlyArray<readonly NoteToolbarButton[]> = [
  [
    button('bold', 'shortcut_fixed_format_bold'),
    button('italic', 'shortcut_fixed_format_italic'),
    button('underline', 'ai_notepad_format_underline'),
  ],
  [
    button('list', 'ai_notepad_markdown_bullet', 'bullet'),
    button('list', 'ai_notepad_markdown_numbered', 'ordered'),
    button('list', 'ai_notepad_markdown_checklist', 'check'),
  ],
  [button('table', 'ai_notepad_format_table')],
  [button('background', 'ai_notepad_format_highlight', highlightColour)],
  [button('link', 'ai_notepad_format_link')],
];

const remembered = new WeakMap<Quill, Range>();

/**
 * Returns the selection in the text, or the last one if the keyboard focus is elsewhere. If nothing was ever selected,
 * returns the end of the text.
 */
export function rememberedSelection(editor: Quill): Range {
  const current = editor.getSelection();
  if (current) {
    remembered.set(editor, current);
    return current;
  }
  const end = Math.max(0, editor.getLength() - 1);
  const { index, length } = remembered.get(editor) ?? { index: end, length: 0 };
  const start = Math.min(index, end);
  return { index: start, length: Math.min(length, end - start) } as Range;
}

/** Called when the text was changed elsewhere, because the old selection may no longer match it. */
export const forgetSelection = (editor: Quill): void => void remembered.delete(editor);

/**
 * Returns Quill's node for an HTML element. Creates a new node if there is none, or if the existing one isn't of this
 * `kind`.
 */
export function editorNodeFor({ scroll }: Quill, element: Node, kind: string, value?: unknown): Parchment.Blot {
  const known = scroll.find(element);
  if (known?.statics.blotName === kind) return known;
  const Blot = scroll.query(kind) as Parchment.BlotConstructor;
  return new Blot(scroll, element, value);
}

type Keyboard = Quill['keyboard'];
type Binding = Exclude<Parameters<Keyboard['addBinding']>[0], string | number>;

/** Adds a key binding that runs before Quill's own. */
export function addBindingFirst(editor: Quill, binding: Binding, handler: NonNullable<Binding['handler']>): void {
  const { keyboard } = editor;
  keyboard.addBinding({ ...binding, handler });
  for (const key of [binding.key].flat()) {
    const bound = keyboard.bindings[key];
    const added = bound?.pop();
    if (bound && added) bound.unshift(added);
  }
}

/**
 * Ends the undo step when the user moves the cursor in a note or an outline. Otherwise, Ctrl+Z would also remove letters
 * that were typed in another line or table cell right before.
 */
export function endUndoStepOnMove(editor: Quill): void {
  const endUndoStep = () => editor.history.cutoff();
  editor.root.addEventListener('mousedown', endUndoStep);
  // Runs before Quill handles the key, because Tab can also add a table row, which belongs to the next step.
  editor.root.addEventListener('keydown', ({ key }) => /^(Arrow|Home|End|Page|Tab)/.test(key) && endUndoStep(), true);
}
