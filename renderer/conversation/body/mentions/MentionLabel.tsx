import type { MentionNamer, MentionTag } from '../../../foundation/messageText/mentionMarkup';
import './mentionLabel.css';

interface NameLabelProps {
  /** After "@". */
  name: string;
  title?: string;
  /** The reader's own. */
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
  /** The person as the message names them. */
  tag?: Partial<MentionTag> | null;
  mentionKey: string;
  isSelf?: boolean;
  mentionNamer?: MentionNamer | null;
  /** For a person whom the message doesn't name. */
  fallback?: string;
}

export function MentionLabel({ tag, mentionKey, isSelf, mentionNamer, fallback }: MentionLabelProps) {
  const fullName = tag?.mentionName || fallback || '';
  const name = mentionNamer ? mentionNamer(tag?.id || mentionKey, fullName) : fullName;
  return <NameLabel name={name} title={fullName} isSelf={isSelf} />;
}
