import { ChevronDown } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './NewMessageBadge.module.css';

/** A button that scrolls to messages that arrived while the user was reading older ones. */
export function NewMessageBadge({ onClick }: { onClick: () => void }) {
  return (
    <button type="button" className={styles.badge} data-testid="new-message-badge" onClick={onClick}>
      <Icon icon={ChevronDown} size={14} />
      {translator.__('new_message')}
    </button>
  );
}
