/*
 * Renders a question of the user: the attached files, then the text, then a button to edit it.
 * Each part has its own condition, so a message with only files shows neither text nor button.
 */
import { VisuallyHidden } from '@mantine/core';
import { Paperclip, Pencil } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import styles from './AskAiMessage.module.css';
import { FindHighlightedText } from './markdown/FindHighlightedText';

interface QuestionTurnProps {
  message: AskAiMessageRecord;
  /**
   * Without this callback there is no edit button, whereas `editDisabled` keeps the button visible
   * but inactive.
   */
  onEditQuestion?: (message: AskAiMessageRecord) => void;
  editDisabled?: boolean;
}

/**
 * Trimming only decides whether there is any text; the question itself is displayed unchanged.
 * Files are keyed by their signed ID, because two of them may have the same name.
 */
export const QuestionTurn = ({ message, onEditQuestion, editDisabled }: QuestionTurnProps) => (
  <>
    {message.attachments && (
      <div className={styles.files}>
        {message.attachments.map(({ signed_id: id, filename }) => (
          <span key={id} className={styles.file} title={filename}>
            <Icon icon={Paperclip} size={14} />
            <span>{filename}</span>
          </span>
        ))}
      </div>
    )}
    {/* No text is shown if the user has only sent files. */}
    {message.content.trim() && (
      <div className={styles.question} dir="auto">
        <VisuallyHidden>{translator.__('ask_ai_you_said')}</VisuallyHidden>
        <FindHighlightedText text={message.content} />
      </div>
    )}
    {message.content.trim() && onEditQuestion && (
      <button
        type="button"
        className={styles.action}
        disabled={editDisabled}
        data-askai-copy-exclude
        onClick={() => onEditQuestion(message)}
      >
        <Icon icon={Pencil} size={14} />
        {translator.__('ask_ai_edit_question')}
      </button>
    )}
  </>
);
