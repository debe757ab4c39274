/*
 * Shows how the message will look in the chat, from a `ChatPreview` whose texts and lists are
 * already prepared. `sections` decides which parts appear, and the card just formats them. The
 * heading is shown even if no section is selected, together with a text that says so.
 */
import { Square, SquareCheck } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { InsightItems } from '../controls/InsightItems';
import { NoteMarkdown } from '../detail/NoteMarkdown';
import type { ChatSection } from '../records/sharingRecords';
import type { ChatPreview } from './chatPreview';
import styles from './SendToChat.module.css';

interface ChatPreviewCardProps {
  preview: ChatPreview;
  /** The selected sections that aren't empty. */
  sections: readonly ChatSection[];
}

/**
 * The parts appear in a fixed order of summary, insights and action items, whatever the order of
 * `sections`. That array must contain filled sections only, because the card doesn't check for
 * empty ones: an empty `actionItems` with its section selected would leave an empty list.
 */
export function ChatPreviewCard({ preview, sections }: ChatPreviewCardProps) {
  const { title, subtitle, summary, insights, actionItems } = preview;
  return (
    <section className={styles.preview} aria-label={translator.__('ai_notepad_send_to_chat_preview')}>
      <header>
        <strong dir="auto">📝 {title || translator.__('ai_notepad_untitled_note')}</strong>
        {subtitle && <small>{subtitle}</small>}
      </header>
      {!sections.length && <p>{translator.__('ai_notepad_send_to_chat_preview_empty')}</p>}
      {sections.includes('summary') && <NoteMarkdown text={summary} />}
      {sections.includes('insights') &&
        insights.map(({ key, label, items }) => (
          <div key={key}>
            <strong dir="auto">{label}</strong>
            <InsightItems items={items} />
          </div>
        ))}
      {sections.includes('action_items') && (
        <ul className={styles.items}>
          {actionItems.map(({ id, title: task, detail, isDone }) => (
            <li key={id} dir="auto">
              <Icon icon={isDone ? SquareCheck : Square} size={16} />
              <span>
                {task}
                {detail && <small> — {detail}</small>}
              </span>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
