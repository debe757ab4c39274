import type Quill from 'quill';
import type { Range } from 'quill';
import { translator } from '../../foundation/text/translator';

export const NOTE_HIGHLIGHT_COLOUR = '#fff6e7';

export interface NoteToolbarButton {
  /** Of the editor. */
  format: string;
  value?: string;
  label: string;
}

const button = (format: string, label: string, value?: string): NoteToolbarButton => ({
  format,
  label,
  ...(value && { value }),
});

/** The buttons that the toolbar of a note shows side by side, group by group. */
export const noteToolbarGroups: ReadonlyArray<readonly NoteToolbarButton[]> = [
  [button('bold', 'Bold'), button('italic', 'Italic'), button('underline', 'Underline')],
  [
    button('list', 'Bulleted list', 'bullet'),
    button('list', 'Numbered list', 'ordered'),
    button('list', 'Checklist', 'check'),
  ],
  [button('table', 'Table')],
  [button('background', 'Highlight', NOTE_HIGHLIGHT_COLOUR)],
  [button('link', 'Link')],
];

const remembered = new WeakMap<Quill, Range>();

/** Where the person is in the text, or was before they went to the toolbar; else its end. */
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

/** Another text has taken the editor's place. */
export const forgetSelection = (editor: Quill): void => void remembered.delete(editor);

type Keyboard = Quill['keyboard'];
type Binding = Exclude<Parameters<Keyboard['addBinding']>[0], string | number>;

/** Adds a key binding that runs before the editor's own. */
export function addBindingFirst(editor: Quill, binding: Binding, handler: NonNullable<Binding['handler']>): void {
  const { keyboard } = editor;
  keyboard.addBinding({ ...binding, handler });
  for (const key of [binding.key].flat()) {
    const bound = keyboard.bindings[key];
    const added = bound?.pop();
    if (bound && added) bound.unshift(added);
  }
}

/** The words of the box for links, which the editor's style sheet writes. */
export function linkTooltipLabels(): Record<`--ai-link-${string}`, string> {
  const quoted = (key: string) => JSON.stringify(translator.__(key));
  return {
    '--ai-link-enter': quoted('ai_notepad_link_enter'),
    '--ai-link-visit': quoted('ai_notepad_link_visit'),
    '--ai-link-save': quoted('ai_notepad_save'),
    '--ai-link-edit': quoted('ai_notepad_link_edit'),
    '--ai-link-remove': quoted('ai_notepad_link_remove'),
  };
}
