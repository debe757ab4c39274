import type { Range } from 'quill/core';
import Clipboard from 'quill/modules/clipboard';
import { noteHtmlOf } from './noteHtml';
import { splitMergedCells } from './splitMergedCells';

/** What comes from other programs, and goes to them. */
export class NoteClipboard extends Clipboard {
  protected override normalizeHTML(page: Document): void {
    super.normalizeHTML(page);
    splitMergedCells(page);
  }

  override onCopy(range: Range): { text: string; html: string } {
    return { text: this.quill.getText(range), html: noteHtmlOf(this.quill, range) };
  }
}
