import { memo, type ReactNode, useRef, useState } from 'react';
import type { Citation } from '../../server/chatAdapters/records';
import type { FormResult, FormSubmission } from '../panel/actions/submitAskAiFormAsync';
import type { AskAiAgent, AskAiFeedbackDetails, AskAiMessageRecord } from '../records/askAiRecords';
import { AnswerTurn } from './AnswerTurn';
import styles from './AskAiMessage.module.css';
import { QuestionTurn } from './QuestionTurn';

export interface CopiedAnswer {
  text: string;
  html: string;
}

export interface AskAiMessageProps {
  message: AskAiMessageRecord;
  /** Identifies this question or answer in the page, so that other components can scroll to it. */
  readingKey: string;
  /** True when all sources are listed. If undefined, this component keeps the state itself. */
  sourcesExpanded?: boolean;
  onSourcesExpanded?: (isExpanded: boolean) => void;
  question?: string | null;
  agents: readonly AskAiAgent[];
  escalationEnabled?: boolean;
  /** Additional buttons for an answer about a chat, for example to post the answer in that chat. */
  verbActions?: ReactNode;
  saved?: boolean;
  saving?: boolean;
  onSave?: () => void;
  onCopy?: (answer: CopiedAnswer) => void | Promise<void>;
  onShare?: (answer: CopiedAnswer) => void;
  /** The company's domain, which completes relative links in copied text. */
  copyDomain?: string;
  /** True when the user has opened the conversation from a search result for this question or answer. */
  searchHighlight?: boolean;
  onEditQuestion?: (message: AskAiMessageRecord) => void;
  editDisabled?: boolean;
  onAskAgain?: (question: string) => void;
  onRate?: (turnId: string, rating: 'up' | 'down', details?: AskAiFeedbackDetails) => Promise<boolean>;
  onCorrect?: (message: AskAiMessageRecord) => void;
  /** Called when the user rates an answer. The conversation then stops scrolling along with new text. */
  onFeedbackInteraction?: () => void;
  onReadSource?: () => void;
  /** Resolves when the server has responded, as does `onConfirm`. */
  onEscalate?: (turnId: string) => Promise<void>;
  onConfirm?: (confirmationId: string, isApproved: boolean) => Promise<void>;
  onSubmitForm?: (formKey: string, submission: FormSubmission) => Promise<FormResult>;
  onCancelForm?: (formKey: string) => void;
  onCitationClick?: (citation: Citation) => void;
  onOpenInBrowser?: () => void;
  onOpenLink?: (href: string) => void;
}

type Action = (...values: unknown[]) => unknown;

/**
 * Replaces each function in the props with a wrapper that stays the same when the function changes. Otherwise, `memo`
 * would render the message again each time.
 */
function useSteadyProps<Props extends object>(props: Props): Props {
  const latest = useRef(props);
  latest.current = props;
  const [steady] = useState(() => new Map<string, Action>());
  const entries = Object.entries(props).map(([name, value]) => {
    if (typeof value !== 'function') return [name, value];
    const known = steady.get(name);
    const action = known ?? ((...values) => (latest.current as Record<string, Action>)[name]?.(...values));
    steady.set(name, action);
    return [name, action];
  });
  return Object.fromEntries(entries);
}

const Turn = memo((props: AskAiMessageProps) => {
  const { message, readingKey, searchHighlight = false } = props;
  const isQuestion = message.role === 'user';
  return (
    <article
      className={`${styles.turn} ${isQuestion ? styles.asked : styles.answered}`}
      data-askai-message-key={readingKey}
      data-askai-search-match={searchHighlight ? 'true' : undefined}
      tabIndex={searchHighlight ? -1 : undefined}
    >
      {isQuestion ? (
        <QuestionTurn message={message} onEditQuestion={props.onEditQuestion} editDisabled={props.editDisabled} />
      ) : (
        <AnswerTurn {...props} />
      )}
    </article>
  );
});

/**
 * A question or an answer of a conversation. While an answer grows, the earlier questions and answers are not rendered
 * again.
 */
export function AskAiMessage(props: AskAiMessageProps) {
  const { role, partial, content, confirmation } = props.message;
  const steady = useSteadyProps(props);
  if (role === 'assistant' && partial && !content.trim() && !confirmation) return null;
  return <Turn {...steady} />;
}
