/*
 * Builds the row below an answer from the message and from the callbacks the parent passes in.
 * Most actions appear only if their callback exists and the message allows them; those that act on
 * the stored answer also need its `turnId`. Copying combines the answer's own sources with the
 * cited chat messages, turned into titled links. The rating part is keyed by `turnId`, so another
 * answer starts with fresh feedback state instead of inheriting an unfinished draft.
 */
import { Bookmark, Bot, LifeBuoy, RotateCcw } from 'lucide-react';
import { type RefObject, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { Citation } from '../../server/chatAdapters/records';
import { AnswerFeedback } from './AnswerFeedback';
import { AskAiCopyMenu } from './AskAiCopyMenu';
import type { AskAiMessageProps } from './AskAiMessage';
import styles from './AskAiMessage.module.css';
import { agentDisplayName } from './agentDisplayName';
import { ProvenanceBadges } from './ProvenanceBadges';
import { plainExcerpt } from './plainExcerpt';

/**
 * Names the message twice, in the query and in the fragment. Room 12 and message 34 give
 * `/apps/chat/rooms/12?message=34#message-34`.
 */
const messagePath = ({ roomId, messageId }: Citation) =>
  `/apps/chat/rooms/${roomId}?message=${messageId}#message-${messageId}`;

/**
 * Gives a cited chat message the same shape as the other copied sources. A message whose excerpt
 * is empty gets a general title, so the link still has text.
 */
const toCopySource = (citation: Citation) => ({
  title: plainExcerpt(citation.text) || translator.__('ask_ai_chat_source'),
  href: messagePath(citation),
});

function SaveButton({ saved = false, saving, onSave }: Pick<AskAiMessageProps, 'saved' | 'saving' | 'onSave'>) {
  // Names what a click will do, not the current state. It is also the accessible name, because an
  // unsaved answer shows just an icon.
  const label = translator.__(saved ? 'ask_ai_remove_saved' : 'ask_ai_save_answer');
  return (
    <button
      type="button"
      className={styles.action}
      title={label}
      aria-label={label}
      aria-pressed={saved}
      // A disabled button would lose the keyboard focus.
      aria-disabled={saving}
      onClick={onSave && onSingleClick(onSave)}
    >
      {saving ? <Spinner size={16} /> : <Icon icon={Bookmark} size={16} fill={saved ? 'currentColor' : 'none'} />}
      {saved && translator.__('ask_ai_answer_saved')}
    </button>
  );
}

/** Shows which agent answered and what the answer is based on, with buttons to copy, save, rate or repeat it. */
export function AnswerFooter(props: AskAiMessageProps & { body: RefObject<HTMLElement | null> }) {
  const { message, question, agents, editDisabled, escalationEnabled, onAskAgain, onRate, onCorrect, onEscalate } =
    props;
  const { turnId, agentDomain, provenance, citations = [], escalated = false } = message;
  // Stays empty without an `agentDomain`, and the badge is then left out.
  const agentName = agentDomain && agentDisplayName(agentDomain, agents);
  // `feedbackAllowed` blocks rating only when it is exactly false; a message without the field can
  // be rated. An answer that asks for a confirmation can't.
  const mayRate = turnId && onRate && message.feedbackAllowed !== false && !message.confirmation;
  const [isEscalating, setEscalating] = useState(false);
  // Keeps the button disabled while the request runs, so it can't be sent twice. Afterwards,
  // `escalated` in the message decides whether the button stays disabled.
  const escalate = async (id: string) => {
    setEscalating(true);
    await onEscalate?.(id);
    setEscalating(false);
  };
  // As with rating, a missing `correctable` counts as yes. When this is falsy, `AnswerFeedback`
  // gets no `onCorrect`, and its dialog is told that no correction is possible.
  const mayCorrect = question && onCorrect && message.correctable !== false;
  // The agent's name goes into the title through a function, because `replace` would read
  // sequences such as `$&` in a plain replacement string as patterns.
  return (
    <footer className={styles.footer} data-askai-copy-exclude>
      {agentName && (
        <span className={styles.badge} title={translator.__('ask_ai_answered_by').replace('{name}', () => agentName)}>
          <Icon icon={Bot} size={14} />
          {agentName}
        </span>
      )}
      <ProvenanceBadges provenance={provenance} />
      {props.verbActions}
      <AskAiCopyMenu
        contentRef={props.body}
        fallbackText={message.content || message.uiResponse?.fallback_text || ''}
        sources={[...(provenance?.sources ?? []), ...citations.map(toCopySource)]}
        domain={props.copyDomain ?? ''}
        onCopy={props.onCopy}
        onShare={props.onShare}
      />
      {turnId && props.onSave && <SaveButton saved={props.saved} saving={props.saving} onSave={props.onSave} />}
      {question && onAskAgain && (
        <button
          type="button"
          className={styles.action}
          disabled={editDisabled}
          onClick={onSingleClick(() => onAskAgain(question))}
        >
          <Icon icon={RotateCcw} size={14} />
          {translator.__('ask_ai_ask_again')}
        </button>
      )}
      {mayRate && (
        <AnswerFeedback
          key={turnId}
          rating={message.feedback}
          details={message.feedbackDetails}
          onRate={(rating, details) => onRate(turnId, rating, details)}
          onCorrect={mayCorrect ? () => onCorrect(message) : undefined}
          onInteract={props.onFeedbackInteraction}
        />
      )}
      {message.escalationOffer && escalationEnabled && turnId && (
        <button
          type="button"
          className={styles.action}
          title={translator.__('ask_ai_escalate_title')}
          disabled={escalated || isEscalating}
          onClick={onSingleClick(() => void escalate(turnId))}
        >
          <Icon icon={LifeBuoy} size={14} />
          {translator.__(escalated ? 'ask_ai_escalated_short' : 'ask_ai_escalate')}
        </button>
      )}
    </footer>
  );
}
