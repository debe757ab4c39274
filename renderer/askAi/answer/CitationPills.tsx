/*
 * Shows a button for each quoted message, labelled with the start of its plain text. The tooltip
 * has the whole text, and a click passes on the citation together with its button, to which the
 * focus can return later.
 */
import { VisuallyHidden } from '@mantine/core';
import { cutText } from '../../../common/cutText';
import { translator } from '../../foundation/text/translator';
import type { Citation } from '../../server/chatAdapters/records';
import styles from './AskAiMessage.module.css';
import { plainExcerpt } from './plainExcerpt';

const MOST_CHARS = 40;

/**
 * The ellipsis counts towards the limit: 40 characters stay as they are, while 41 become 39 and
 * "…".
 */
const shorten = (text: string) => (text.length > MOST_CHARS ? `${cutText(text, MOST_CHARS - 1)}…` : text);

interface CitationPillsProps {
  citations: readonly Citation[];
  onOpen: (citation: Citation, element: HTMLElement) => void;
}

/** Buttons for the chat messages that an answer quotes. */
export const CitationPills = ({ citations, onOpen }: CitationPillsProps) => (
  <div className={styles.pills} data-askai-copy-exclude>
    <VisuallyHidden>{translator.__('ask_ai_citations_label')}</VisuallyHidden>
    {citations.map((citation, place) => (
      <button
        // biome-ignore lint/suspicious/noArrayIndexKey: the same message may be quoted twice
        key={place}
        type="button"
        className={styles.pill}
        title={plainExcerpt(citation.text)}
        onClick={(event) => onOpen(citation, event.currentTarget)}
      >
        {shorten(plainExcerpt(citation.text))}
      </button>
    ))}
  </div>
);
