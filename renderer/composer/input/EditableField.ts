import { isInMenu } from '../../foundation/controls/isInMenu';
import { isInDialog } from '../../foundation/dialogs/useIsTopDialog';
import { isFocusAllowed } from '../../foundation/inputGuard/writing';
import { sessionNumber } from '../../foundation/session/sessionLife';
import { clearUndoHistory } from '../../foundation/utils/clearUndoHistory';
import type { AwaitedMention } from '../mentions/awaitedMention';
import { attempt } from './attempt';
import { getCaretIndex, pasteCaretAt, placeCaretAtEnd, setCaretIndex } from './caret';
import { isCaretInPill } from './caretInPill';
import { DragHistory } from './DragHistory';
import { extractMentionsAndText } from './extractMentionsAndText';
import { groupLines } from './groupLines';
import type { ExtractText, RichTextInputHandle, RichTextInputProps } from './RichTextInput';

/** A stored caret position: its index in the text, and its exact place in the DOM. */
interface CaretPlace {
  index: number;
  node: Node | null;
  offset: number;
}

/**
 * True when the user is typing in another field, or when a menu or dialog is open over `element`. Keyboard focus must
 * then stay where it is.
 */
export function isWritingElsewhere(element: HTMLElement): boolean {
  const { activeElement } = document;
  if (!activeElement || element.contains(activeElement)) return false;
  if (isInMenu() || (isInDialog() && !element.closest('[aria-modal="true"]'))) return true;
  return activeElement.matches('input, textarea, select, [contenteditable="true"]');
}

/** One rich text input. Its text exists only in the DOM, and each change is reported to the parent component. */
export class EditableField implements RichTextInputHandle {
  mentionTimer: ReturnType<typeof setTimeout> | undefined;
  awaited: AwaitedMention | null = null;
  /** True when the last key press was Ctrl+A or Cmd+A. Backspace then clears the whole input. */
  isAllSelected = false;
  readonly session = sessionNumber();
  readonly drags: DragHistory;
  /** The text before the last undoable `setContent`. */
  replacedText: string | null = null;
  private caret: CaretPlace = { index: 0, node: null, offset: 0 };

  constructor(
    readonly element: HTMLElement,
    /** Returns the latest props. */
    private readonly readSettings: () => RichTextInputProps,
  ) {
    this.drags = new DragHistory(element);
  }

  get settings(): RichTextInputProps {
    return this.readSettings();
  }

  get caretIndex(): number {
    return this.caret.index;
  }

  getContent = (): string => this.element.innerHTML;
  // biome-ignore lint/performance/useDomNodeTextContent: only innerText contains the line breaks
  getPlainText = (): string => this.element.innerText ?? this.element.textContent ?? '';

  reportChange(): void {
    this.settings.handleTextChange?.(this.getContent());
  }

  /** Replaces the text. With `undoable`, the user can undo this. */
  setContent = (html: string, undoable = false): void => {
    attempt('setContent', () => {
      if (undoable) {
        this.replacedText = this.element.textContent;
        this.element.focus();
        getSelection()?.selectAllChildren(this.element);
        pasteCaretAt('html', html);
      } else {
        this.element.innerHTML = groupLines(html);
        clearUndoHistory(this.element);
      }
      this.reportChange();
      const isLeftAlone = this.settings.takesFocus === false && document.activeElement !== this.element;
      if (isLeftAlone || isWritingElsewhere(this.element)) return;
      placeCaretAtEnd(this.element);
      this.rememberCaret();
    });
  };

  focus = (): void => this.element.focus();

  /** Closes the mention popup, or stops it from opening if the suggestions are still loading. */
  endMention(): void {
    clearTimeout(this.mentionTimer);
    this.mentionTimer = undefined;
    clearTimeout(this.awaited?.timer);
    this.awaited = null;
    if (this.settings.isShowSuggestions) this.settings.showMentionsSuggestions?.(false);
  }

  /** Clears the input. With `undoable`, the user can undo this. */
  clear = (undoable = false): void => {
    attempt('resetEditableDiv', () => {
      // Sending or scheduling a message also clears the input. If the user is typing elsewhere, keyboard focus must
      // stay there.
      if (!isWritingElsewhere(this.element)) this.element.focus();
      if (undoable) {
        getSelection()?.selectAllChildren(this.element);
        document.execCommand?.('delete');
      }
      this.element.replaceChildren();
      if (!undoable) clearUndoHistory(this.element);
      // In Firefox, clearing the history removes the caret, so the next message could not be typed.
      if (document.activeElement === this.element) getSelection()?.collapse(this.element, 0);
      this.endMention();
      this.settings.handleTyping?.('');
    });
  };

  extractMentionsAndText: ExtractText = (take) => {
    attempt('extractMentionsAndText', () => {
      take(extractMentionsAndText(this.getContent()));
      this.clear();
    });
  };

  setEmoji = (emoji: string, caretIndex?: number): void => {
    attempt('setEmoji', () => {
      this.element.focus();
      if (caretIndex !== undefined) this.restoreCaret(caretIndex);
      if (isCaretInPill()) return;
      pasteCaretAt('text', `${emoji} `);
      this.rememberCaret();
    });
  };

  /**
   * Inserts words at the caret. If the user is typing in another field, adds them at the end and doesn't take keyboard
   * focus.
   */
  insertWords = (words: string): void => {
    attempt('insertWords', () => {
      const isAway = isWritingElsewhere(this.element) || !isFocusAllowed(this.element);
      if (!isAway) this.takeCaret();
      if (!isAway && isCaretInPill()) placeCaretAtEnd(this.element);
      const text = this.element.textContent ?? '';
      const before = isAway ? text : text.slice(0, getCaretIndex(this.element));
      const written = `${/\S$/.test(before) ? ' ' : ''}${words} `;
      if (isAway) this.element.append(written);
      else pasteCaretAt('text', written);
      this.rememberCaret();
      this.reportChange();
    });
  };

  placeCaretAtEnd = (element?: HTMLElement): void => placeCaretAtEnd(element ?? this.element);

  private get hasCaret(): boolean {
    const node = getSelection()?.focusNode;
    return document.activeElement === this.element && Boolean(node) && this.element.contains(node as Node);
  }

  rememberCaret(): void {
    const selection = getSelection();
    if (!selection?.focusNode || !this.element.contains(selection.focusNode)) return;
    const { focusNode: node, focusOffset: offset } = selection;
    this.caret = { index: getCaretIndex(this.element), node, offset };
  }

  /** Moves the caret to `index`. Without `index`, moves it back to its last position. */
  restoreCaret(index = this.caret.index): void {
    const { node, offset } = this.caret;
    const isKept = node && this.element.contains(node) && offset <= (node.nodeValue ?? node.childNodes).length;
    if (index === this.caret.index && isKept) getSelection()?.collapse(node, offset);
    else setCaretIndex(this.element, index);
  }

  /** Restores keyboard focus and the caret if the input has lost them. */
  takeCaret(): void {
    if (this.hasCaret) return;
    this.element.focus();
    this.restoreCaret();
  }
}
