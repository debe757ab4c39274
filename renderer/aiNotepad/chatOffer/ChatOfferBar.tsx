/*
 * Draws the offer to post a note to a chat, with one button to preview the post and one to dismiss
 * the offer. It holds no state: the parent decides when the bar is shown and what both buttons do.
 */
import { Button } from '@mantine/core';
import { Send } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './ChatOfferBar.module.css';
import type { TaskOwners } from './summariseTaskOwners';

interface ChatOfferBarProps {
  chatName: string;
  photo?: string | null;
  /**
   * `kind` is also the end of a text key, so "people" reads `ai_notepad_chat_offer_task_people`,
   * and a new kind needs its own text. The other fields fill that text's placeholders. With "none"
   * the line is left out.
   */
  tasks: TaskOwners;
  onPreview: () => void;
  onDismiss: () => void;
}

/**
 * The profile image gets the name without its leading "#", so "#crew" becomes "crew". A name that
 * is empty after this becomes "?". The title keeps the full name.
 */
export function ChatOfferBar({ chatName, photo = null, tasks, onPreview, onDismiss }: ChatOfferBarProps) {
  return (
    <section
      className={styles.bar}
      aria-label={translator.__('ai_notepad_chat_offer_label')}
      data-testid="notepad-chat-offer"
    >
      <ProfileImageContainer name={chatName.replace(/^#/, '') || '?'} photo={photo} svgSize={32} />
      <p>
        <strong>{fillTemplate('ai_notepad_chat_offer_title', { chat: chatName })}</strong>
        {tasks.kind !== 'none' && (
          <small>{fillTemplate(`ai_notepad_chat_offer_task_${tasks.kind}`, { ...tasks })}</small>
        )}
      </p>
      <div className={styles.buttons}>
        <Button size="xs" leftSection={<Icon icon={Send} size={14} />} onClick={onSingleClick(onPreview)}>
          {translator.__('ai_notepad_chat_offer_preview')}
        </Button>
        <Button size="xs" variant="subtle" color="gray" onClick={onSingleClick(onDismiss)}>
          {translator.__('ai_notepad_chat_offer_not_now')}
        </Button>
      </div>
    </section>
  );
}
