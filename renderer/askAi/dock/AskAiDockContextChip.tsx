/*
 * Draws a chip with an icon, a label and a button that clears the reference. The kind selects both
 * the icon and the translated label. The chip keeps no state: clicks go to the callbacks of its
 * parent.
 */
import { type LucideIcon, MessageCircle, MessageSquareMore, MessageSquareText, X } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './AskAiDockContextChip.module.css';

/**
 * Each value is also the end of a translation key, such as "ask_ai_context_room", so a new kind
 * needs a text as well as an icon.
 */
type ContextKind = 'room' | 'thread' | 'message';

const icons: Record<ContextKind, LucideIcon> = {
  room: MessageCircle,
  thread: MessageSquareMore,
  message: MessageSquareText,
};

interface AskAiDockContextChipProps {
  kind: ContextKind;
  conversation: string;
  /** The author of the message that the next question refers to. */
  author?: string | null;
  /**
   * When absent, the label is plain text and not a button.
   */
  onOpenThread?: () => void;
  onClear: () => void;
}

/** Shows what the next question refers to: a chat, a thread or a message. */
export function AskAiDockContextChip({ kind, conversation, author, onOpenThread, onClear }: AskAiDockContextChipProps) {
  const label = fillTemplate(`ask_ai_context_${kind}`, { name: conversation });
  // The author counts just for a message. With a null or empty name, the tooltip repeats the
  // label.
  const isFrom = kind === 'message' && author;
  const title = isFrom ? fillTemplate('ask_ai_context_message_from', { name: author }) : label;
  const clear = translator.__('ask_ai_context_clear');
  const openThread = translator.__('ask_ai_context_open_thread');
  return (
    <span className={styles.chip} title={title} data-testid="ask-ai-context-chip">
      <Icon icon={icons[kind]} size={14} />
      {onOpenThread ? (
        <button
          type="button"
          className={`${controls.link} ${styles.label}`}
          title={openThread}
          aria-label={`${openThread}: ${label}`}
          onClick={onOpenThread}
        >
          {label}
        </button>
      ) : (
        <span className={styles.label}>{label}</span>
      )}
      <button
        type="button"
        className={`${controls.iconButton} ${controls.small}`}
        title={clear}
        aria-label={clear}
        data-testid="ask-ai-context-clear"
        onClick={onClear}
      >
        <Icon icon={X} size={14} />
      </button>
    </span>
  );
}
