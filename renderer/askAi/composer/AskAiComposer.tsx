/*
 * Lets the user write a question, attach files, pick an agent, dictate and send. The draft comes
 * in as a property, and typing, dictation, suggestions, seeded prompts and removed mentions all
 * pass through `change`, which reports the new text to the owner. Keys are first translated into
 * an action and then looked up in a table of functions. The tool bar and the agent list call the
 * same local functions as the keys, so a click and a key have the same effect.
 */
import { Button } from '@mantine/core';
import { AtSign, Quote, X } from 'lucide-react';
import {
  type ClipboardEvent,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { useComposerDictation } from '../../aiNotepad/dictation/useComposerDictation';
import { focusTextOnClick } from '../../composer/focus/focusTextOnClick';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { scrollByPage } from '../../foundation/controls/scrollByPage';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { translator } from '../../foundation/text/translator';
import type { AskAiAgent, AskAiAttachment, AskAiUpload } from '../records/askAiRecords';
import { AgentTypeahead, agentOptionId } from './AgentTypeahead';
import { AskAiAttachmentChips } from './AskAiAttachmentChips';
import styles from './AskAiComposer.module.css';
import { addComposerFiles, fileLimitText } from './addComposerFiles';
import { agentsFor, mentionQuery, withoutMention } from './agentMention';
import { ComposerToolBar } from './ComposerToolBar';
import { type ComposerKeyAction, composerKeyAction } from './composerKeys';
import { insertDictatedText } from './insertDictatedText';
import { useFileDrop } from './useFileDrop';
import { useFittedRows } from './useFittedRows';

/**
 * The whole object is also spread into the attachment chips and the tool bar, so renaming a
 * property here affects what they receive.
 */
interface AskAiComposerProps {
  streaming: boolean;
  /** True while the user is editing an earlier question. */
  editing: boolean;
  draft: string;
  /** Key of the conversation that the question belongs to. */
  conversation: string;
  /** Changes when another conversation is shown, but not when a new conversation gets its ID from the server. */
  shownCount: number;
  /** A suggested next question, shown while the text field is empty. */
  suggestion: { identity: string; prompt: string } | null;
  quote: { text: string } | undefined;
  agents: readonly AskAiAgent[];
  agent: AskAiAgent | null;
  attachments: readonly AskAiAttachment[];
  uploading: boolean;
  /**
   * Files that are not attachments yet, including those whose upload failed.
   */
  uploads: readonly AskAiUpload[];
  fileFor: (key: object | undefined) => File | undefined;
  /**
   * Limit for attachments and uploads together; 3 when left out.
   */
  mostAttachments?: number;
  voiceEnabled: boolean;
  clearEnabled: boolean;
  /**
   * Text to add to the draft, for example a prompt from the library. Once the text was added, `onSeedConsumed` is
   * called.
   */
  seedDraft: string | null;
  /** The text field gets the keyboard focus whenever this number changes. */
  focusTick: number;
  /**
   * Whether the text field takes the focus when it first appears. A changed `focusTick` moves the
   * focus even when this is false.
   */
  takesFocus?: boolean;
  /** The element in which the conversation scrolls. */
  messages?: RefObject<HTMLElement | null>;
  contextChip?: ReactNode;
  onDraftChange: (draft: string) => void;
  /**
   * Called when dictated text arrives after the user has closed the question field or opened another conversation.
   * `conversation` is the one in which they dictated the text.
   */
  onWordsForAnother: (conversation: string, words: string) => void;
  /** Called with the question. Must clear the draft. */
  onSend: (text: string) => void;
  onStop: () => void;
  onPickAgent: (agent: AskAiAgent | null) => void;
  onAttach: (files: File[]) => void;
  onRemoveAttachment: (signedId: string) => void;
  onRemoveUpload: (id: string) => void;
  onRetryUpload: (id: string) => void;
  onRemoveQuote: () => void;
  /**
   * Without it the quote is shown but cannot be clicked.
   */
  onOpenQuote?: () => void;
  onEditLast?: () => void;
  onCancelEdit: () => void;
  onSeedConsumed: () => void;
  onOpenPrompts: () => void;
  onOpenVoice: () => void;
  onNewChat: () => void;
  onClear: () => void;
  onOpenInBrowser: () => void;
}

/**
 * The last `focusTick` that was handled. Without it, the text field would get the focus again whenever this component
 * is reopened.
 */
let lastFocusTick = 0;
// A module variable outlives the component, so it has to be reset when the session ends.
atSessionEnd(() => {
  lastFocusTick = 0;
});

function DropNote({ streaming, isFull, most }: { streaming: boolean; isFull: boolean; most: number }) {
  const limit = isFull ? fileLimitText('ask_ai_attachment_limit', most) : translator.__('ask_ai_drop_files');
  // `streaming` is checked first because the caller also reports `isFull` while an answer is
  // streaming, and the limit would then be the wrong reason.
  return <div className={styles.drop}>{streaming ? translator.__('ask_ai_attachment_wait') : limit}</div>;
}

/**
 * Cancelling is blocked during an upload, here and for the key in `onKeyDown`; the two conditions
 * must stay the same.
 */
function EditNote({ uploading, onCancelEdit }: Pick<AskAiComposerProps, 'uploading' | 'onCancelEdit'>) {
  const cancel = translator.__('ask_ai_cancel_edit');
  return (
    <div className={styles.editing}>
      <p>
        <b>{translator.__('ask_ai_editing_question')}</b>
        <small>{translator.__('ask_ai_editing_question_hint')}</small>
      </p>
      <Button
        size="xs"
        variant="default"
        title={`${cancel} (Esc)`}
        aria-keyshortcuts="Escape"
        disabled={uploading}
        onClick={onCancelEdit}
      >
        {cancel}
      </Button>
    </div>
  );
}

/**
 * `label` is a translation key, not finished text.
 */
function CloseButton({ label, onClick }: { label: string; onClick: () => void }) {
  const text = translator.__(label);
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${controls.small}`}
      aria-label={text}
      title={text}
      onClick={onClick}
    >
      <Icon icon={X} size={14} />
    </button>
  );
}

/**
 * Line breaks and runs of spaces become single spaces in the preview only; the quote itself is
 * unchanged.
 */
function QuotePreview({ text, onOpen, onRemove }: { text: string; onOpen?: () => void; onRemove: () => void }) {
  return (
    <div className={styles.quote}>
      <button type="button" disabled={!onOpen} title={translator.__('ask_ai_quote_view')} onClick={onOpen}>
        <Icon icon={Quote} size={14} />
        <span>
          <b>{translator.__('ask_ai_quote_preview')}</b>
          <small dir="auto">{text.replace(/\s+/g, ' ')}</small>
        </span>
      </button>
      <CloseButton label="ask_ai_quote_remove" onClick={onRemove} />
    </div>
  );
}

/** The text field for questions, with its attachments and tools. The draft itself is in the store. */
export function AskAiComposer(props: AskAiComposerProps) {
  const { streaming, editing, draft, suggestion, quote, agents, agent, attachments, uploading, uploads } = props;
  const { mostAttachments: most = 3, seedDraft, focusTick, takesFocus = true, contextChip } = props;
  const { conversation, onDraftChange, onSend, onPickAgent, onEditLast } = props;
  const box = useRef<HTMLTextAreaElement>(null);
  const listId = useId();
  // Identity of the last suggestion that was taken or dismissed. A suggestion with another
  // identity is offered again.
  const [servedSuggestion, setServedSuggestion] = useState<string | null>(null);
  // The draft for which the user closed the agent list. The list stays closed only while the draft
  // is exactly this text.
  const [hiddenFor, setHiddenFor] = useState<string | null>(null);
  const [active, setActive] = useState(0);
  const [error, setError] = useState('');

  const query = mentionQuery(draft);
  const rows = agentsFor(query, agents);
  const areAgentsShown = rows.length > 0 && draft !== hiddenFor;
  // The list can shrink below the stored place: with `active` at 4 and two rows left, this gives
  // 1. Without rows it is -1, which matches no row.
  const highlighted = Math.min(active, rows.length - 1);
  const hasFiles = attachments.length > 0 || uploads.length > 0;
  // Uploads count as well: with a limit of 3, two attachments and one upload leave 0. The lower
  // bound matters if the owner passes more than the limit.
  const room = Math.max(0, most - attachments.length - uploads.length);
  const isFull = streaming || room === 0;
  const isResting = !streaming && !editing && !uploading && !quote;
  // `onText` keeps the conversation of the render that created it, while this ref holds the newest
  // one. A difference between them shows that the user has moved on.
  const shown = useRef(conversation);
  shown.current = conversation;
  // Counts sent questions. It is part of `stopKey`, so each send changes the key even if the
  // conversation stays the same.
  const [asked, setAsked] = useState(0);
  const dictation = useComposerDictation({
    disabled: streaming,
    stopKey: `${props.shownCount}:${asked}`,
    onText(words) {
      const { current: field } = box;
      if (!field || shown.current !== conversation) {
        props.onWordsForAnother(conversation, words);
        return;
      }
      // Reads the text from the field, not from `draft`, which may be older than the field when
      // the words arrive.
      const { text, caret } = insertDictatedText(field.value, words, field.selectionEnd);
      change(text);
      // The caret can only be placed once the new text has been rendered. If the field holds
      // something else by then, the caret is left alone.
      requestAnimationFrame(() => field.value === text && field.setSelectionRange(caret, caret));
    },
  });

  // The suggestion appears as the placeholder, so it needs a completely empty draft. It is also
  // held back while a seeded prompt waits, an agent or file is chosen, or dictation is active.
  const isSuggestionOffered =
    isResting &&
    Boolean(suggestion?.prompt.trim()) &&
    suggestion?.identity !== servedSuggestion &&
    draft === '' &&
    !seedDraft &&
    !agent &&
    !hasFiles &&
    dictation.phase === 'idle';
  // An attachment alone is enough, in which case `onSend` gets an empty string. A failed upload
  // still counts as an upload, so it blocks sending until it is retried successfully or removed.
  const canSend = !streaming && uploads.length === 0 && (draft.trim() !== '' || attachments.length > 0);

  const focus = () => box.current?.focus({ preventScroll: true });
  // Any new text reopens a closed agent list and moves the highlight back to the first row, since
  // the matches may differ.
  function change(next: string): void {
    setHiddenFor(null);
    setActive(0);
    onDraftChange(next);
  }
  // Waits one frame because the text reaches the field through the owner and a render. If the user
  // has typed in the meantime, the values differ and nothing is moved.
  function putCaretAtEnd(text: string): void {
    focus();
    requestAnimationFrame(() => {
      if (box.current?.value !== text) return;
      box.current.setSelectionRange(text.length, text.length);
      box.current.scrollTop = box.current.scrollHeight;
    });
  }
  function send(): void {
    if (!canSend) return;
    setAsked((count) => count + 1);
    setError('');
    setHiddenFor(null);
    onSend(draft.trim());
  }
  function takeSuggestion(): void {
    if (!isSuggestionOffered || !suggestion) return;
    // Marked as served before the draft changes, so that deleting the text later does not bring
    // the same suggestion back.
    setServedSuggestion(suggestion.identity);
    change(suggestion.prompt);
    putCaretAtEnd(suggestion.prompt);
  }
  function pickAgent(picked: AskAiAgent | null): void {
    onPickAgent(picked);
    // The "@" text is removed only if one is being typed. Choosing from the tool bar menu without
    // a mention, or clearing the agent, leaves the draft as it is.
    if (picked && query !== null) change(withoutMention(draft));
    focus();
  }
  function addFiles(files: File[]): void {
    if (files.length === 0) return;
    const { taken, error: refusal } = addComposerFiles(files, { room, most, isStreaming: streaming });
    // Set on each attempt, so an empty refusal also clears the message of the previous one. Some
    // files may be taken while others are refused.
    setError(refusal);
    if (taken.length > 0) props.onAttach(taken);
  }
  const { isOver, handlers } = useFileDrop(isFull, (files) => {
    addFiles(files);
    focus();
  });

  function onKeyDown(event: KeyboardEvent): void {
    const meaning = composerKeyAction(event.nativeEvent, {
      areAgentsShown,
      isSuggestionOffered,
      canCancelEdit: editing && !uploading,
      canEditLast: draft === '' && isResting && onEditLast !== undefined,
    });
    if (!meaning) {
      // Keys without a meaning here may still scroll the conversation by a page; otherwise the
      // browser handles them as usual.
      if (scrollByPage(event.nativeEvent, props.messages?.current ?? null)) event.preventDefault();
      return;
    }
    // Handled keys other than sending must not also trigger a handler further out, for instance
    // one that reacts to Escape.
    if (meaning !== 'send') event.stopPropagation();
    // Returns before `preventDefault`, because the input method still needs the key to compose its
    // text.
    if (meaning === 'composing') return;
    event.preventDefault();
    const row = rows[highlighted] ?? rows[0];
    // The record type demands a function for each action, so a new action in `ComposerKeyAction`
    // does not compile until it is handled here.
    const deeds: Record<Exclude<ComposerKeyAction, 'composing'>, () => void> = {
      // Both directions wrap around. With three rows, next goes from 2 to 0, and previous goes
      // from 0 to (0 - 1 + 3) % 3 = 2.
      nextAgent: () => setActive((highlighted + 1) % rows.length),
      previousAgent: () => setActive((highlighted - 1 + rows.length) % rows.length),
      pickAgent: () => row && pickAgent(row),
      hideAgents: () => setHiddenFor(draft),
      useSuggestion: takeSuggestion,
      dismissSuggestion: () => setServedSuggestion(suggestion?.identity ?? null),
      cancelEdit: props.onCancelEdit,
      editLast: () => onEditLast?.(),
      // Holding the key down sends once; the repeated events are swallowed.
      send: () => event.repeat || send(),
    };
    deeds[meaning]();
  }
  function onPaste(event: ClipboardEvent): void {
    const { clipboardData } = event;
    const files = [...clipboardData.files];
    // Copied spreadsheet cells also contain an image of themselves. Their text is pasted, not the image.
    const isText = clipboardData.types.includes('text/html') && clipboardData.getData('text/plain').trim() !== '';
    // The browser's own paste is only stopped when files are taken, so ordinary text is inserted
    // normally.
    if (files.length === 0 || isText) return;
    event.preventDefault();
    addFiles(files);
  }

  const isFirst = useRef(true);
  useEffect(() => {
    // With a last tick of 4, reopening with 4 and `takesFocus` false leaves the focus alone, while
    // a tick of 5 moves it here.
    if ((isFirst.current && takesFocus) || focusTick !== lastFocusTick) box.current?.focus({ preventScroll: true });
    isFirst.current = false;
    lastFocusTick = focusTick;
  }, [focusTick, takesFocus]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text is added only when it arrives, not when the draft changes
  useEffect(() => {
    if (!seedDraft) return;
    // "Catch me up" adds the same question for each chat. It must not appear twice.
    const next = draft.trim() && draft !== seedDraft ? `${draft}\n\n${seedDraft}` : seedDraft;
    // A draft 'Hi' and a seed 'Sum up' become two paragraphs; a blank draft is replaced. The
    // effect depends on `seedDraft` alone, so the same prompt can only be added again after the
    // owner has reset it.
    change(next);
    props.onSeedConsumed();
    putCaretAtEnd(next);
  }, [seedDraft]);

  useFittedRows(box, draft);

  useEffect(() => {
    // Files can be attached again after an answer has ended, so the message to wait for its end is removed.
    if (!streaming) setError('');
  }, [streaming]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run when the user opens another conversation
  useEffect(() => setError(''), [props.shownCount]);

  // In the tool bar, the local functions follow the spread and so replace the owner's
  // `onPickAgent`, `onSend` and `onStop`; the order matters. The focus stays in the text field
  // while agents are listed, and `aria-activedescendant` tells screen readers which option is
  // highlighted.
  return (
    <div className={styles.composer} {...handlers} {...focusTextOnClick} data-testid="ask-ai-composer">
      {isOver && <DropNote streaming={streaming} isFull={isFull} most={most} />}
      {editing && <EditNote uploading={uploading} onCancelEdit={props.onCancelEdit} />}
      {quote && (
        <QuotePreview
          text={quote.text}
          onOpen={props.onOpenQuote}
          onRemove={() => {
            props.onRemoveQuote();
            // The button that was clicked disappears with the quote, so the focus would otherwise
            // be lost.
            focus();
          }}
        />
      )}
      <AskAiAttachmentChips {...props} />
      {error && (
        <p className={styles.error} role="status">
          {error}
        </p>
      )}
      {(contextChip || agent) && (
        <div className={styles.chips}>
          {contextChip}
          {agent && (
            <span className={styles.chip}>
              <Icon icon={AtSign} size={14} />
              <span>{agent.name}</span>
              <CloseButton label="ask_ai_agent_clear" onClick={() => pickAgent(null)} />
            </span>
          )}
        </div>
      )}
      {areAgentsShown && (
        <AgentTypeahead id={listId} agents={rows} active={highlighted} onActivate={setActive} onPick={pickAgent} />
      )}
      <textarea
        id="askAiQuestion"
        ref={box}
        rows={2}
        dir="auto"
        className={styles.box}
        role="combobox"
        aria-expanded={areAgentsShown}
        aria-controls={areAgentsShown ? listId : undefined}
        aria-activedescendant={areAgentsShown ? agentOptionId(listId, highlighted) : undefined}
        aria-autocomplete="list"
        aria-label={translator.__('ask_ai_aria_label')}
        title={translator.__('ask_ai_keyboard_help')}
        placeholder={isSuggestionOffered ? suggestion?.prompt : translator.__('ask_ai_composer_placeholder')}
        value={draft}
        onChange={({ currentTarget }) => change(currentTarget.value)}
        onKeyDown={onKeyDown}
        onPaste={onPaste}
      />
      <ComposerToolBar
        {...props}
        dictation={dictation}
        isFull={isFull}
        canSend={canSend}
        most={most}
        isSuggestionOffered={isSuggestionOffered}
        onPickAgent={pickAgent}
        onFiles={addFiles}
        onUseSuggestion={takeSuggestion}
        onSend={send}
        onStop={() => {
          props.onStop();
          focus();
        }}
      />
    </div>
  );
}
