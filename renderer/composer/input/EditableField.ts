import { isInMenu } from '../../foundation/controls/isInMenu';
import { isInDialog } from '../../foundation/dialogs/useIsTopDialog';
import { mayTakeFocus } from '../../foundation/meantInput/writing';
import { sessionNumber } from '../../foundation/session/sessionLife';
import type { AwaitedMention } from '../mentions/awaitedMention';
import { attempt } from './attempt';
import { getCaretIndex, pasteCaretAt, placeCaretAtEnd, setCaretIndex } from './caret';
import { caretInPill } from './caretInPill';
import { extractMentionsAndText } from './extractMentionsAndText';
import { groupLines } from './groupLines';
import type { ExtractText, RichTextInputHandle, RichTextInputProps } from './RichTextInput';

/** A place that the caret had: its index, and where that was on the page. */
interface CaretPlace {
  index: number;
  node: Node | null;
  offset: number;
}

/** Whether somebody is writing in another field, or is in a menu or a dialog over this one: the focus must stay there. */
export function isWritingElsewhere(element: HTMLElement): boolean {
  const { activeElement } = document;
  if (!activeElement || element.contains(activeElement)) return false;
  if (isInMenu() || (isInDialog() && !element.closest('[aria-modal="true"]'))) return true;
  return activeElement.matches('input, textarea, select, [contenteditable="true"]');
}

/** What is written in one input. Its text lives in the page alone; the host is told of every change. */
export class EditableField implements RichTextInputHandle {
  mentionTimer: ReturnType<typeof setTimeout> | undefined;
  awaited: AwaitedMention | null = null;
  /** The last key was the one that selects everything. */
  isAllSelected = false;
  readonly session = sessionNumber();
  private caret: CaretPlace = { index: 0, node: null, offset: 0 };

  constructor(
    readonly element: HTMLElement,
    /** As the host gave them last. */
    private readonly readSettings: () => RichTextInputProps,
  ) {}

  get settings(): RichTextInputProps {
    return this.readSettings();
  }

  get caretIndex(): number {
    return this.caret.index;
  }

  getContent = (): string => this.element.innerHTML;
  // biome-ignore lint/performance/useDomNodeTextContent: the text as it shows, with its line breaks
  getPlainText = (): string => this.element.innerText ?? this.element.textContent ?? '';

  reportChange(): void {
    this.settings.handleTextChange?.(this.getContent());
  }

  /** The engine leaves a lone break behind when everything is deleted; an empty input shows its placeholder. */
  tidy(): void {
    const { firstChild, lastChild } = this.element;
    if (firstChild && firstChild === lastChild && firstChild.nodeName === 'BR') firstChild.remove();
  }

  setContent = (html: string): void => {
    attempt('setContent', () => {
      this.element.innerHTML = groupLines(html);
      this.reportChange();
      const isLeftAlone = this.settings.takesFocus === false && document.activeElement !== this.element;
      if (isLeftAlone || isWritingElsewhere(this.element)) return;
      placeCaretAtEnd(this.element);
      this.rememberCaret();
    });
  };

  focus = (): void => this.element.focus();

  /** Puts the popup away, also one that is still on its way. */
  endMention(): void {
    clearTimeout(this.mentionTimer);
    this.mentionTimer = undefined;
    clearTimeout(this.awaited?.timer);
    this.awaited = null;
    if (this.settings.isShowSuggestions) this.settings.showMentionsSuggestions?.(false);
  }

  /** `undoable` for what the person does by a key. */
  clear = (undoable = false): void => {
    attempt('resetEditableDiv', () => {
      // A message that is sent or scheduled empties the input, perhaps while the person writes elsewhere.
      if (!isWritingElsewhere(this.element)) this.element.focus();
      if (undoable) {
        getSelection()?.selectAllChildren(this.element);
        document.execCommand?.('delete');
      }
      this.element.replaceChildren();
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
      if (caretInPill()?.at === 'inside') return;
      pasteCaretAt('text', `${emoji} `);
      this.rememberCaret();
    });
  };

  /** Whoever writes elsewhere keeps the keyboard, and finds the words at the end. */
  insertWords = (words: string): void => {
    attempt('insertWords', () => {
      const isAway = isWritingElsewhere(this.element) || !mayTakeFocus(this.element);
      if (!isAway) this.takeCaret();
      if (!isAway && caretInPill()?.at === 'inside') placeCaretAtEnd(this.element);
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

  /** Puts the caret back where it was, or where the index says when the host means another place. */
  restoreCaret(index = this.caret.index): void {
    const { node, offset } = this.caret;
    const isKept = node && this.element.contains(node) && offset <= (node.nodeValue ?? node.childNodes).length;
    if (index === this.caret.index && isKept) getSelection()?.collapse(node, offset);
    else setCaretIndex(this.element, index);
  }

  /** For what a click outside the input asks for. */
  takeCaret(): void {
    if (this.hasCaret) return;
    this.element.focus();
    this.restoreCaret();
  }
}
