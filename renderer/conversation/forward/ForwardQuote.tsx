/*
 * Shows what is about to be sent as a quote at the top of the dialog. A source with a `kind` gets
 * an icon, a label and its title; a message, which has no `kind`, gets its author and its text
 * without Markdown.
 */
import { HardDrive, Image, type LucideIcon, Video } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { translator } from '../../foundation/text/translator';
import styles from './ForwardModal.module.css';
import type { ForwardSource, MessageSource } from './forwardState';

function faceOf(source: Exclude<ForwardSource, MessageSource>): [icon: LucideIcon, label: string] {
  // Drive files must be handled first, because `media` is read only for the sources that remain.
  if (source.kind === 'drive') return [HardDrive, 'drive_title'];
  if (source.media === 'video') return [Video, 'recorder_send_to_chat_kind_video'];
  return [Image, 'recorder_send_to_chat_kind_screenshot'];
}

export function ForwardQuote({ source }: { source: ForwardSource }) {
  if (source.kind) {
    const [icon, label] = faceOf(source);
    return (
      <blockquote className={styles.quote}>
        <strong className={styles.quoteKind}>
          <Icon icon={icon} size={16} />
          {translator.__(label)}
        </strong>
        <span dir="auto">{source.title}</span>
      </blockquote>
    );
  }
  // Without a preview, the message has no text to quote, so a general line about an attachment
  // stands in for it.
  const { authorName, preview } = source;
  return (
    <blockquote className={styles.quote}>
      {authorName && (
        <strong dir="auto" title={authorName}>
          {authorName}
        </strong>
      )}
      <span dir="auto">{preview ? markdownToPlainText(preview) : translator.__('chat_sent_an_attachment')}</span>
    </blockquote>
  );
}
