import type Quill from 'quill/core';
import {
  type MouseEvent,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { hiddenHost } from '../../foundation/messageText/LinkText';
import { translator } from '../../foundation/text/translator';
import type { PlaceInNote } from '../state/aiNotepadState';
import type { NoteEditorState } from '../state/editingState';
import { FormattingBubble } from './FormattingBubble';
import { installChecklistKeys } from './installChecklistKeys';
import { installMarkdownShortcuts } from './installMarkdownShortcuts';
import { installPastedImageUpload, type UploadImage } from './installPastedImageUpload';
import { LinkBox } from './LinkBox';
import { finishPaste } from './longPaste';
import styles from './NoteEditor.module.css';
import { NoteEditorToolbar } from './NoteEditorToolbar';
import { NoteSaveIndicator } from './NoteSaveIndicator';
import { addBindingFirst, forgetSelection, rememberedSelection } from './noteEditorHelpers';
import { changeNoteHtml, fillNote, loadNoteHtml, readNoteHtml } from './noteHtml';
import { beginLink, type EditedLink, linkAt, removeLink, saveLink } from './noteLink';
import { caretIn, restoreUndo, scrollBack } from './placeInNote';
import { takeEditor } from './preloadedEditor';
import { installTitleLine } from './titleLine';
import { useEditorState } from './useEditorState';

/**
 * Maximum number of milliseconds between an edit and the call of `onChange`. Reading a long text out of the editor is
 * slow, so the call waits until the page is idle.
 */
const LONGEST_REPORT_MS = 400;
const REPORT_TIMEOUT = { timeout: LONGEST_REPORT_MS };

export interface NoteEditorHandle {
  /** Finishes a running paste and passes unreported changes to `onChange` at once. */
  flush(): void;
}

interface NoteEditorSurfaceProps {
  /**
   * Identifies the text in the editor. If another text appears there while the user is typing, the letters that were
   * meant for the old text are ignored.
   */
  draft?: string;
  html: string;
  saveStatus: NoteEditorState['status'];
  canEdit: boolean;
  /** Called shortly after the user's changes, with the whole text before and after them. */
  onChange: (base: string, html: string) => void;
  /** Like `onChange`, for images whose upload finished after the user had left the note. */
  onLateChange: (base: string, html: string) => void;
  /**
   * Element outside the editor for the toolbar. If missing, the editor itself shows the toolbar and the save status.
   */
  externalToolbar?: HTMLElement | null;
  onUploadImage: UploadImage;
  autoFocus?: boolean;
  onAutoFocused?: () => void;
  /** The user's cursor and scroll position when the editor was last closed. */
  place?: PlaceInNote | null;
  onLeft?: (editor: Quill) => void;
  handle?: RefObject<NoteEditorHandle | null>;
}

/** Creates the editor once and keeps it until `NoteEditorSurface` is removed. */
function useQuill(element: RefObject<HTMLElement | null>, props: NoteEditorSurfaceProps, onLinkKey: () => void) {
  const [editor, setEditor] = useState<Quill | null>(null);
  const [isFilled, setIsFilled] = useState(false);
  const [composed, setComposed] = useState(0);
  const stopFilling = useRef(() => {});
  const latest = useRef({ ...props, onLinkKey });
  latest.current = { ...props, onLinkKey };
  const lastHtml = useRef(props.html);
  const report = useRef({ isDue: false, handle: 0 });
  const addImages = useRef<(files: readonly File[]) => void>(() => {});

  const flush = useRef((quill: Quill) => {
    if (!report.current.isDue) return;
    cancelIdleCallback(report.current.handle);
    report.current.isDue = false;
    const base = lastHtml.current;
    lastHtml.current = readNoteHtml(quill);
    latest.current.onChange(base, lastHtml.current);
  });

  useLayoutEffect(() => {
    if (!element.current) return;
    const { quill, isReady } = takeEditor(latest.current.html);
    const fill = () => setIsFilled(true);
    quill.root.setAttribute('aria-label', translator.__('ai_notepad_note_label'));
    quill.root.setAttribute('aria-multiline', 'true');
    quill.root.setAttribute('role', 'textbox');
    if (latest.current.draft) quill.root.dataset.draft = latest.current.draft;
    if (isReady) fill();
    // Letters that are typed while a text is loading in portions would be lost. With `autoFocus`, the user can type
    // immediately, so the whole text is loaded at once.
    else
      stopFilling.current = fillNote(quill, latest.current.html, fill, latest.current.autoFocus ? Infinity : undefined);
    element.current.replaceChildren(quill.container);
    installMarkdownShortcuts(quill);
    addBindingFirst(quill, { key: 'k', shortKey: true }, () => {
      latest.current.onLinkKey();
      return false;
    });
    const endChecklists = installChecklistKeys(quill);
    addImages.current = installPastedImageUpload(
      quill,
      (file) => latest.current.onUploadImage(file),
      (base, html) => latest.current.onLateChange(base, html),
    );
    const endTitle = installTitleLine(quill);
    quill.history.clear();
    quill.on('text-change', (_delta, _before, source) => {
      if (source !== 'user' || report.current.isDue) return;
      report.current = { isDue: true, handle: requestIdleCallback(() => flush.current(quill), REPORT_TIMEOUT) };
    });
    quill.on('composition-end', () => setComposed((count) => count + 1));
    const flushNow = () => flush.current(quill);
    quill.root.addEventListener('blur', flushNow);
    setEditor(quill);
    const container = element.current;
    return () => {
      latest.current.onLeft?.(quill);
      stopFilling.current();
      finishPaste(quill);
      flushNow();
      endChecklists();
      endTitle();
      quill.root.removeEventListener('blur', flushNow);
      quill.off('text-change');
      quill.off('composition-end');
      container.replaceChildren();
      setEditor(null);
      setIsFilled(false);
    };
  }, [element]);

  // Shows changes from the server or from another window. While a word is being composed, for example in Japanese, the
  // new text waits, because it would delete that word.
  const { html } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run again when a word has been composed
  useLayoutEffect(() => {
    if (!editor || html === lastHtml.current || report.current.isDue || editor.composition.isComposing) return;
    forgetSelection(editor);
    stopFilling.current();
    if (isFilled) changeNoteHtml(editor, html);
    else loadNoteHtml(editor, html);
    setIsFilled(true);
    installTitleLine(editor)();
    lastHtml.current = html;
  }, [editor, html, composed]);

  return { editor, isFilled, addImages, flush };
}

/** Returns the position of the link box, just below the link. A long address is shortened to fit into the note. */
function linkPlace(editor: Quill, { range }: EditedLink) {
  const { left: start = 0, bottom = 0 } = editor.getBounds(range) ?? {};
  const width = editor.container.clientWidth;
  const left = Math.max(0, Math.min(start, width - 400));
  return { left, top: bottom + 6, maxWidth: width - left };
}

/** Editor for the text of one note. Each note needs its own instance, so that no change reaches the wrong note. */
export function NoteEditorSurface(props: NoteEditorSurfaceProps) {
  const { saveStatus, externalToolbar, autoFocus = false, onAutoFocused, handle } = props;
  const element = useRef<HTMLDivElement>(null);
  const [link, setLink] = useState<EditedLink | null>(null);
  const startLink = () => {
    if (editor) setLink(beginLink(editor, rememberedSelection(editor)));
  };
  const { editor, isFilled, addImages, flush } = useQuill(element, props, startLink);
  const canEdit = props.canEdit && isFilled;
  const state = useEditorState(editor);
  useImperativeHandle(
    handle,
    () => ({
      flush() {
        if (!editor) return;
        finishPaste(editor);
        flush.current(editor);
      },
    }),
    [editor, flush],
  );

  useLayoutEffect(() => {
    editor?.enable(canEdit);
    if (editor) editor.root.dataset.placeholder = canEdit ? translator.__('ai_notepad_note_placeholder') : '';
  }, [editor, canEdit]);

  // A layout effect, so that the cursor is in place before the next keystroke.
  const { place } = props;
  useLayoutEffect(() => {
    if (!editor || !canEdit || !autoFocus) return;
    editor.setSelection(caretIn(editor, place), 0, 'silent');
    onAutoFocused?.();
  }, [editor, canEdit, autoFocus, onAutoFocused, place]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls only once, when the text is complete
  useLayoutEffect(() => {
    if (!editor || !isFilled || !place) return;
    scrollBack(editor, place);
    restoreUndo(editor, place);
  }, [isFilled]);

  // Shows a link's address while the cursor is in the link.
  const cursor = state?.selection?.length === 0 ? state.selection.index : null;
  useEffect(() => {
    if (!editor || cursor === null) return;
    setLink((shown) => (shown?.isEdited ? shown : linkAt(editor, cursor)));
  }, [editor, cursor]);

  // In a read-only note, a click opens a link at once. If the link's text shows a different address, the click first
  // shows the real address.
  const pressReadLink = (event: MouseEvent) => {
    if (!editor || canEdit || event.button > 1) return;
    const anchor = (event.target as Element).closest('a');
    const blot = anchor && hiddenHost(anchor.textContent, anchor.href) ? editor.scroll.find(anchor) : null;
    if (blot) event.preventDefault();
    setLink(blot ? linkAt(editor, editor.getIndex(blot)) : null);
  };
  const closeLink = () => {
    setLink(null);
    editor?.focus();
  };
  const pressLink = () => {
    if (!editor) return;
    const range = rememberedSelection(editor);
    if (editor.getFormat(range).link) {
      removeLink(editor, range);
      setLink(null);
    } else if (range.length > 0) startLink();
  };

  const toolbar = (
    <NoteEditorToolbar
      visible={props.canEdit}
      editor={isFilled ? editor : null}
      state={state}
      onImages={(files) => addImages.current(files)}
      onLink={pressLink}
    />
  );
  const isBlank = (editor?.getLength() ?? 0) <= 1;
  return (
    <div className={styles.surface}>
      {externalToolbar ? (
        createPortal(toolbar, externalToolbar)
      ) : (
        <div className={styles.bar}>
          {toolbar}
          {canEdit && <NoteSaveIndicator status={saveStatus} />}
        </div>
      )}
      <div className={styles.sheet}>
        <div
          ref={element}
          className={styles.text}
          data-blank={isBlank}
          onClickCapture={pressReadLink}
          onAuxClickCapture={pressReadLink}
        />
        {editor && state && canEdit && !link?.isEdited && (
          <FormattingBubble editor={editor} state={state} onLink={startLink} />
        )}
        {editor && link && (
          <LinkBox
            key={`${link.range.index}-${link.isEdited}`}
            link={link}
            canEdit={canEdit}
            style={linkPlace(editor, link)}
            onEdit={() => setLink({ ...link, isEdited: true })}
            onSave={(address) => {
              saveLink(editor, link, address);
              closeLink();
            }}
            onRemove={() => {
              saveLink(editor, link, '');
              closeLink();
            }}
            onClose={closeLink}
          />
        )}
      </div>
      {canEdit && saveStatus === 'failed' && !externalToolbar && (
        <p className={styles.hint}>{translator.__('ai_notepad_note_save_failed_hint')}</p>
      )}
    </div>
  );
}
