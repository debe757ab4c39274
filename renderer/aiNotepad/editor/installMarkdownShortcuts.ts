import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import type ListItem from 'quill/formats/list';
import { addBindingFirst } from './noteEditorHelpers';

interface LineShortcut {
  name: string;
  prefix: RegExp;
  format: 'header' | 'blockquote' | 'code-block';
  toValue: (prefix: string) => unknown;
}

/** Markdown at the start of a line that formats the line once a space is typed. Quill itself handles lists. */
const markdownShortcutRules: readonly LineShortcut[] = [
  { name: 'header autofill', prefix: /^#{1,3}$/, format: 'header', toValue: (prefix) => prefix.length },
  { name: 'blockquote autofill', prefix: /^>$/, format: 'blockquote', toValue: () => true },
  { name: 'code-block autofill', prefix: /^```$/, format: 'code-block', toValue: () => true },
];

/** Outlines support only bullets, so typed numbers and checkboxes stay text. */
const textInOutlines = { prefix: /^\s*(?:\d+\.|\[[ x]?\])$/ };
/** In notes, only "1." starts a list. Otherwise, "24. December" would become "1. December". */
const textInNotes = { prefix: /^\s*(?!1\.)\d+\.$/ };

/** Returns the number that a list item would get. Bullets in between don't interrupt the numbers. */
function nextNumber(item: ListItem): number {
  let number = 1;
  for (let above = item.prev as ListItem | null; above; above = above.prev as ListItem | null) {
    const { list, indent } = above.formats();
    if (list === 'ordered' && !indent) number += 1;
  }
  return number;
}

/** Adds a typed space to text that Quill would replace with a list. */
function keepAsText(editor: Quill, text: typeof textInOutlines): void {
  addBindingFirst(
    editor,
    { key: ' ', shiftKey: null, collapsed: true, ...text },
    ({ index }, { format, line, prefix }) => {
      // An item of a numbered list already has a number, so Quill removes the typed one.
      if (format.list === 'ordered') return true;
      // In minutes, the next topic can follow the bullets of the last one.
      const typed = Number.parseInt(prefix, 10);
      if (typed > 1 && format.list && !format.indent && typed === nextNumber(line as unknown as ListItem)) return true;
      editor.insertText(index, ' ', 'user');
      editor.setSelection(index + 1, 0, 'silent');
      return false;
    },
  );
}

/** Formats a line when the user types Markdown. One undo restores the typed text. */
export function installMarkdownShortcuts(editor: Quill): void {
  keepAsText(editor, editor.scroll.query('ai-id') ? textInOutlines : textInNotes);
  for (const { prefix, format, toValue } of markdownShortcutRules) {
    // Outlines support only some of these formats. For example, a typed ">" stays text there.
    if (!editor.scroll.query(format)) continue;
    const outside = { 'code-block': false, blockquote: false, table: false };
    addBindingFirst(
      editor,
      { key: ' ', shiftKey: null, collapsed: true, format: outside, prefix },
      (range, context) => {
        const [line, offset] = editor.getLine(range.index);
        const { length } = context.prefix;
        if (!line || offset !== length) return true;
        const start = range.index - offset;
        editor.insertText(range.index, ' ', 'user');
        editor.history.cutoff();
        const change = new Delta()
          .retain(start)
          .delete(length + 1)
          .retain(line.length() - 1 - (length + 1))
          .retain(1, { [format]: toValue(context.prefix) });
        editor.updateContents(change, 'user');
        editor.history.cutoff();
        editor.setSelection(start, 0, 'silent');
        return false;
      },
    );
  }
}
