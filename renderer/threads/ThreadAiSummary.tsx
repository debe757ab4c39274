/*
 * Draws a collapsible block with the AI's summary of a thread. The toggle's label includes how
 * long ago the summary was updated, if that is known, and the text is rendered as Markdown with
 * link clicks passed to the caller. Whether the block is open is local state, so closing and
 * remounting the component collapses it again.
 */
import { ChevronDown, ChevronRight, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { selectDomain } from '../auth/authSelectors';
import { MarkdownMessageBody } from '../conversation/body/markdown/MarkdownMessageBody';
import { Icon } from '../foundation/controls/Icon';
import { useAgo } from '../foundation/dates/useAgo';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import styles from './ThreadPanel.module.css';
import type { ThreadAiSummary as Summary } from './threadsSlice';

/**
 * Ties the toggle's aria-controls to the text element. The ID is fixed, so the page may hold one
 * summary at a time.
 */
const TEXT_ID = 'thread-ai-summary-text';

/** The AI's summary of the thread, which is collapsed at first. */
export function ThreadAiSummary({ summary, onOpenLink }: { summary: Summary; onOpenLink: (address: string) => void }) {
  const domain = useSelector(selectDomain);
  const [isOpen, setOpen] = useState(false);
  // Date.parse gives NaN instead of throwing when it can't read a date. If useAgo then returns
  // nothing, the label below falls back to the wording without a time.
  const when = useAgo(Date.parse(summary.updatedAt ?? ''));
  return (
    <section className={styles.summary} data-testid="thread-ai-summary">
      <button
        type="button"
        className={styles.summaryToggle}
        aria-expanded={isOpen}
        aria-controls={TEXT_ID}
        data-testid="thread-ai-summary-toggle"
        onClick={() => setOpen(!isOpen)}
      >
        <Icon icon={isOpen ? ChevronDown : ChevronRight} size={14} />
        <Icon icon={Sparkles} size={14} />
        {when ? fillTemplate('chat_thread_summary_updated', { when }) : translator.__('chat_thread_summary')}
      </button>
      <div id={TEXT_ID} hidden={!isOpen}>
        <small>{translator.__('chat_thread_summary_by_ask_ai')}</small>
        <MarkdownMessageBody text={summary.text} domain={domain} onOpenLink={onOpenLink} />
      </div>
    </section>
  );
}
