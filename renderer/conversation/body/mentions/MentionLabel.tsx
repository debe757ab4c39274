import type { MentionNamer, MentionTag } from '../../../foundation/messageText/mentionMarkup';
import './mentionLabel.css';

interface NameLabelProps {
  /** The name without "@". */
  name: string;
  title?: string;
  isSelf?: boolean;
}

export function NameLabel({ name, title, isSelf }: NameLabelProps) {
  return (
    <span className={isSelf ? 'mention-label self-label' : 'mention-label'} title={title}>
      @{name}
    </span>
  );
}

interface MentionLabelProps {
  /** The mentioned person, as stored in the message. */
  tag?: Partial<MentionTag> | null;
  mentionKey: string;
  isSelf?: boolean;
  mentionNamer?: MentionNamer | null;
  /** The name that is shown if the message has no data about the mentioned person. */
  fallback?: string;
}

export function MentionLabel({ tag, mentionKey, isSelf, mentionNamer, fallback }: MentionLabelProps) {
  const fullName = tag?.mentionName || fallback || '';
  const name = mentionNamer ? mentionNamer(tag?.id || mentionKey, fullName) : fullName;
  return <NameLabel name={name} title={fullName} isSelf={isSelf} />;
}
