/*
 * Draws one message of the AI chat with its citations below. A question appears as plain text and
 * an answer as Markdown, with a block cursor at its end while the answer is partial. A citation
 * becomes a button only if the caller handles clicks, and a plain label otherwise.
 */
import { VisuallyHidden } from '@mantine/core';
import { Quote } from 'lucide-react';
import { memo } from 'react';
import { cutText } from '../../../common/cutText';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { NoteMarkdown } from '../detail/NoteMarkdown';
import type { AiChatCitation, AiChatMessage } from '../state/detailState';
import styles from './NotepadAskAi.module.css';

const MOST_LABEL_CHARS = 40;

/**
 * The limit includes the ellipsis: a text of 40 characters stays whole, while one of 41 is cut
 * with a limit of 39 and gets "…" as its last character.
 */
const citationChipLabel = (text: string): string =>
  text.length > MOST_LABEL_CHARS ? `${cutText(text, MOST_LABEL_CHARS - 1)}…` : text;

interface CitationChipProps {
  citation: AiChatCitation;
  onClick?: (citation: AiChatCitation) => void;
}

function CitationChip({ citation, onClick }: CitationChipProps) {
  const { text } = citation;
  const label = (
    <>
      <Icon icon={Quote} size={12} />
      <span dir="auto">{citationChipLabel(text)}</span>
    </>
  );
  if (!onClick) return <span className={styles.citation}>{label}</span>;
  // The replacement is a function, because `replace` would interpret `$&` and the like in a string.
  const name = translator.__('ai_notepad_show_source_in_transcript').replace('{{text}}', () => text);
  // The visible label may be cut, so the tooltip and the accessible name carry the full text.
  return (
    <button type="button" className={styles.citation} title={text} aria-label={name} onClick={() => onClick(citation)}>
      {label}
    </button>
  );
}

interface NotepadAskAiBubbleProps {
  message: AiChatMessage;
  onCitationClick?: (citation: AiChatCitation) => void;
}

export const NotepadAskAiBubble = memo(function NotepadAskAiBubble({
  message,
  onCitationClick,
}: NotepadAskAiBubbleProps) {
  const { role, content, partial, citations = [] } = message;
  // Any role other than 'user' is drawn as an answer.
  const isOwn = role === 'user';
  return (
    <div className={isOwn ? styles.question : styles.answer} data-testid={`notepad-ask-${role}`}>
      <VisuallyHidden>{translator.__(isOwn ? 'ai_notepad_ask_you_said' : 'ai_notepad_ask_ai_said')} </VisuallyHidden>
      {isOwn ? <p dir="auto">{content}</p> : <NoteMarkdown text={partial ? `${content}▍` : content} />}
      {citations.length > 0 && (
        <div className={styles.citations}>
          {citations.map((citation, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two citations may have the same text
            <CitationChip key={place} citation={citation} onClick={onCitationClick} />
          ))}
        </div>
      )}
    </div>
  );
});
