/** The HTML of an input before, while and after a text was dragged to another place in it. */
interface Drag {
  before: string;
  /** The HTML after the text was deleted, and before it was inserted again. */
  between: string;
  after?: string;
}

/**
 * Recognizes when only half a drag was undone. A drag has two steps in Chromium's history, because the input inserts the
 * dropped text itself. After the first undo, the text would seem to be lost.
 */
export class DragHistory {
  private readonly drags: Drag[] = [];
  private before = '';

  constructor(private readonly input: HTMLElement) {}

  /** Call this before the dragged text is deleted, and before each undo or redo. */
  beginStep(): void {
    this.before = this.input.innerHTML;
  }

  recordDeletion(): void {
    this.drags.push({ before: this.before, between: this.input.innerHTML });
  }

  /** Inserts the dropped text with `insert`. The text can also come from outside the input. */
  drop(insert: () => void): void {
    const last = this.drags.at(-1);
    const isOwn = last?.after === undefined && last?.between === this.input.innerHTML;
    insert();
    if (isOwn) last.after = this.input.innerHTML;
  }

  isHalfDone(inputType: string): boolean {
    const start = inputType === 'historyUndo' ? 'after' : 'before';
    return this.drags.some((drag) => drag.between === this.input.innerHTML && drag[start] === this.before);
  }
}
