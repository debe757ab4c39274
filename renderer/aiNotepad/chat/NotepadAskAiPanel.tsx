/*
 * Draws the AI chat panel: scope buttons, conversation, notices and the text field. Messages and
 * the typed text come in as props, and each user action goes out through a callback, so the parent
 * decides what changes. `NotepadAskAiPanel` works out once whether a question may be asked and
 * hands that to the suggestions and the text field, the two places that can send one. Only
 * scrolling and keyboard focus are tracked here, in refs that cause no redraw.
 */
import { Alert, Button, Textarea } from '@mantine/core';
import { ArrowUp, CloudOff, Sparkles, Square, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { AiChatCitation, AiChatMessage, AiChatState } from '../state/detailState';
import type { AiChatScopeKind } from './aiChatScope';
import { QUESTION_ID } from './aiChatScopeThunks';
import styles from './NotepadAskAi.module.css';
import { NotepadAskAiBubble } from './NotepadAskAiBubble';

interface NotepadAskAiPanelProps {
  /**
   * What the chat searches: this note, its notebook or all notes. Null when the chat is about another note or notebook.
   */
  scope: AiChatScopeKind | null;
  /**
   * Null hides the choice to search the notebook.
   */
  notebookName: string | null;
  noteTitle: string;
  messages: readonly AiChatMessage[];
  status: AiChatState['status'];
  /**
   * Either text for the user or the code 'stream_interrupted', which is replaced by a general
   * message.
   */
  error?: string;
  isOnline: boolean;
  /** The question that the user is typing. */
  typed: string;
  onType: (text: string) => void;
  onScopeChange: (scope: AiChatScopeKind) => void;
  onSend: (text: string) => void;
  onCancel: () => void;
  onClear: () => void;
  onClose: () => void;
  onCitationClick: (citation: AiChatCitation) => void;
}

/**
 * Distance from the end, in pixels, below which the conversation still counts as scrolled to its
 * end.
 */
const NEAR_END = 40;

/**
 * Translation keys, for example 'ai_notepad_ask_note_suggest_open'. The translated text is both
 * the button's label and the question that is sent.
 */
const noteSuggestions = ['decisions', 'actions', 'open'].map((name) => `ai_notepad_ask_note_suggest_${name}`);
const otherSuggestions = ['action_items', 'decisions', 'themes'].map((name) => `ai_notepad_suggest_${name}`);

/**
 * If `scope` is null, no button appears pressed, and questions stay blocked until the scope is one
 * of the choices.
 */
function ScopeButtons({ scope, notebookName, noteTitle, onScopeChange }: NotepadAskAiPanelProps) {
  const notebookHint = fillTemplate('ai_notepad_ask_scope_notebook_hint', { notebook: notebookName });
  // A notebook's name can be in a script with another direction than the interface, so each label
  // is isolated by `bdi` below.
  const choices: Array<{ kind: AiChatScopeKind; label: string; hint?: string }> = [
    {
      kind: 'note',
      label: translator.__('ai_notepad_ask_scope_note'),
      hint: fillTemplate('ai_notepad_ask_scope_note_hint', { title: noteTitle }),
    },
    ...(notebookName ? [{ kind: 'notebook' as const, label: notebookName, hint: notebookHint }] : []),
    { kind: 'all', label: translator.__('ai_notepad_scope_all') },
  ];
  return (
    // biome-ignore lint/a11y/useSemanticElements: a row of buttons, one of which is pressed
    <div role="group" aria-label={translator.__('ai_notepad_ask_scope_label')} className={styles.scopes}>
      {choices.map(({ kind, label, hint }) => (
        <button key={kind} type="button" aria-pressed={scope === kind} title={hint} onClick={() => onScopeChange(kind)}>
          <bdi>{label}</bdi>
        </button>
      ))}
    </div>
  );
}

/**
 * A null scope, or a notebook without a known name, falls through to the heading for all notes.
 */
function headingOf({ scope, notebookName, noteTitle }: NotepadAskAiPanelProps): string {
  if (scope === 'note') return fillTemplate('ai_notepad_ask_about_note', { title: noteTitle });
  if (scope === 'notebook' && notebookName)
    return fillTemplate('ai_notepad_ask_about_notebook', { notebook: notebookName });
  return translator.__('ai_notepad_ask_about_all');
}

/**
 * A click sends the suggestion directly, without passing through the text field. The buttons stay
 * visible but disabled while asking isn't possible.
 */
function Suggestions(props: NotepadAskAiPanelProps & { canAsk: boolean }) {
  const { scope, canAsk, onSend } = props;
  return (
    <div className={styles.empty}>
      <h3>{headingOf(props)}</h3>
      {(scope === 'note' ? noteSuggestions : otherSuggestions).map((key) => (
        <button
          key={key}
          type="button"
          className={styles.suggestion}
          disabled={!canAsk}
          onClick={() => onSend(translator.__(key))}
        >
          {translator.__(key)}
        </button>
      ))}
    </div>
  );
}

/** Scrolls to each new message. Follows a growing message only if the user hasn't scrolled up. */
function Conversation({ messages, children }: { messages: readonly AiChatMessage[]; children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null);
  // Starts as true, so a conversation is followed until the user scrolls away from its end.
  const isAtEnd = useRef(true);
  const count = useRef(0);
  // A layout effect runs before the browser paints, so the user doesn't see the new text at the
  // old scroll position first.
  useLayoutEffect(() => {
    // Going from 2 to 3 messages scrolls even if the user has scrolled up. More text in the third
    // message leaves the count at 3, so then only `isAtEnd` decides.
    const isNew = messages.length !== count.current;
    count.current = messages.length;
    // `isAtEnd` must come from the last scroll event, before the message grew. Measured here, 60
    // new pixels would already exceed the limit of 40 and look as if the user had scrolled up.
    if (list.current && (isNew || isAtEnd.current)) list.current.scrollTop = list.current.scrollHeight;
  }, [messages]);
  return (
    <div
      ref={list}
      role="log"
      aria-live="polite"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: scrolls by the arrow keys
      tabIndex={0}
      aria-label={translator.__('ask_ai_title')}
      className={styles.messages}
      onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
        // With a height of 1000 and 300 visible, a scroll position of 670 leaves 30 and counts as
        // the end. At 650, 50 are left and the conversation stops following.
        isAtEnd.current = scrollHeight - scrollTop - clientHeight < NEAR_END;
      }}
    >
      {children}
    </div>
  );
}

function Composer(props: NotepadAskAiPanelProps & { canAsk: boolean }) {
  const { status, canAsk, typed, onType, onSend, onCancel } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  // Lets the field take the focus when the panel opens, even if another element has it.
  const isNew = useRef(true);
  const isStreaming = status === 'streaming';
  useEffect(() => {
    // While the AI responds, the text field is disabled and loses the keyboard focus. Afterwards, it gets the focus
    // back.
    const isFree = document.activeElement === document.body && getSelection()?.isCollapsed !== false;
    // Later on, the field takes the focus only if no other element has it and no text is selected,
    // so a user who moved elsewhere or is copying from the answer isn't interrupted.
    if (!isStreaming && (isNew.current || isFree)) field.current?.focus({ preventScroll: true });
    // Also cleared if the panel opens during a response. When that response ends, the field must
    // then pass the `isFree` check.
    isNew.current = false;
  }, [isStreaming]);

  // The Enter key gets here without the button, so the button's disabled state isn't enough and
  // the conditions are checked again.
  function send(): void {
    if (typed.trim() && canAsk) onSend(typed.trim());
  }
  function onKeyDown(event: KeyboardEvent): void {
    // Shift+Enter starts a new line. During composition, Enter confirms the characters of an input
    // method and must not send a half-written word.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    // Keeps Enter from adding a line break, even when `send` then does nothing, for example
    // offline.
    event.preventDefault();
    send();
  }
  // One button serves both purposes. While a response arrives it stops it, so it has to stay
  // enabled then, even though the field is empty.
  const sendLabel = translator.__(isStreaming ? 'ai_notepad_ask_stop' : 'send_word');
  return (
    <div className={styles.composer}>
      <Textarea
        id={QUESTION_ID}
        ref={field}
        rows={2}
        dir="auto"
        aria-label={translator.__('ai_notepad_ask_field')}
        placeholder={translator.__('ai_notepad_ask_placeholder')}
        disabled={isStreaming}
        value={typed}
        onChange={({ currentTarget }) => onType(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <Button
        className={styles.send}
        aria-label={sendLabel}
        title={sendLabel}
        disabled={!isStreaming && (!typed.trim() || !canAsk)}
        variant={isStreaming ? 'default' : 'filled'}
        onClick={isStreaming ? onCancel : send}
      >
        {isStreaming ? <Icon icon={Square} size={12} fill="currentColor" /> : <Icon icon={ArrowUp} />}
      </Button>
    </div>
  );
}

export function NotepadAskAiPanel(props: NotepadAskAiPanelProps) {
  const { scope, messages, status, error, isOnline, onClear, onClose, onCitationClick } = props;
  const isStreaming = status === 'streaming';
  // Being offline blocks only new questions. The conversation can still be read and cleared.
  const canAsk = !isStreaming && isOnline && scope !== null;
  const closeLabel = translator.__('ai_notepad_ask_close');
  // A missing or empty error also leads to the general message.
  const hasWords = error && error !== 'stream_interrupted';
  return (
    <section
      className={styles.panel}
      aria-label={translator.__('ask_ai_title')}
      data-composer={QUESTION_ID}
      data-testid="notepad-ask-ai"
    >
      <header className={styles.head}>
        <h2>
          <Icon icon={Sparkles} size={16} /> {translator.__('ask_ai_title')}
        </h2>
        <button
          type="button"
          className={controls.wordButton}
          disabled={!messages.length || isStreaming}
          onClick={onClear}
        >
          {translator.__('ai_notepad_clear')}
        </button>
        <button
          type="button"
          className={controls.iconButton}
          aria-label={closeLabel}
          title={closeLabel}
          onClick={onClose}
        >
          <Icon icon={X} size={16} />
        </button>
      </header>
      <ScopeButtons {...props} />
      <Conversation messages={messages}>
        {!messages.length && <Suggestions {...props} canAsk={canAsk} />}
        {messages.map((message, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: messages have no ids and keep their places
          <NotepadAskAiBubble key={place} message={message} onCitationClick={onCitationClick} />
        ))}
        {isStreaming && (
          <p className={styles.working}>
            <Spinner size={14} /> {translator.__('ai_notepad_generating')}
          </p>
        )}
      </Conversation>
      {status === 'error' && (
        <Alert color="red" role="alert" className={styles.notice}>
          {hasWords ? error : translator.__('ai_notepad_something_went_wrong')}
        </Alert>
      )}
      {!isOnline && (
        <p className={styles.offline} role="status">
          <Icon icon={CloudOff} size={16} /> {translator.__('ai_notepad_ask_offline')}
        </p>
      )}
      <Composer {...props} canAsk={canAsk} />
    </section>
  );
}
