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
  /** Other views find the turn by it. */
  readingKey: string;
  /** When not given, the turn keeps by itself whether all sources show. */
  sourcesExpanded?: boolean;
  onSourcesExpanded?: (isExpanded: boolean) => void;
  /** What the answer replies to. */
  question?: string | null;
  agents: readonly AskAiAgent[];
  escalationEnabled?: boolean;
  /** Further actions of an answer about a chat. */
  verbActions?: ReactNode;
  saved?: boolean;
  saving?: boolean;
  onSave?: () => void;
  onCopy?: (answer: CopiedAnswer) => void | Promise<void>;
  onShare?: (answer: CopiedAnswer) => void;
  /** The tenant's host: copied links lead there. */
  copyDomain?: string;
  /** A search has opened the conversation at this turn. */
  searchHighlight?: boolean;
  onEditQuestion?: (message: AskAiMessageRecord) => void;
  editDisabled?: boolean;
  onAskAgain?: (question: string) => void;
  onRate?: (turnId: string, rating: 'up' | 'down', details?: AskAiFeedbackDetails) => Promise<boolean>;
  onCorrect?: (message: AskAiMessageRecord) => void;
  /** The person is at work in this turn: the list must not move on. */
  onFeedbackInteraction?: () => void;
  onReadSource?: () => void;
  onEscalate?: (turnId: string) => void;
  onConfirm?: (confirmationId: string, isApproved: boolean) => void;
  onSubmitForm?: (formKey: string, submission: FormSubmission) => Promise<FormResult>;
  onCancelForm?: (formKey: string) => void;
  onCitationClick?: (citation: Citation) => void;
  onOpenInBrowser?: () => void;
  onOpenLink?: (href: string) => void;
}

type Action = (...values: unknown[]) => unknown;

/** The same props with functions that stay the same, and do what the latest ones do. */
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

/** One turn of a conversation: a question, or an answer. While an answer grows, the turns above it aren't drawn again. */
export function AskAiMessage(props: AskAiMessageProps) {
  const { role, partial, content, confirmation } = props.message;
  const steady = useSteadyProps(props);
  if (role === 'assistant' && partial && !content.trim() && !confirmation) return null;
  return <Turn {...steady} />;
}
