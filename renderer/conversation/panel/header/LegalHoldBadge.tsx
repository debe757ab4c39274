import { Gavel } from 'lucide-react';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import styles from './ChatHead.module.css';

/**
 * Shows that a legal hold prevents the permanent deletion of messages in this chat. `heldByOther` is true when the hold
 * applies to a person in the chat, false when it applies to the chat itself, and null when this is unknown.
 */
export function LegalHoldBadge({ heldByOther = null }: { heldByOther?: boolean | null }) {
  const ending = heldByOther === null ? '' : heldByOther ? '_other' : '_room';
  return (
    <span
      className={styles.badge}
      title={translator.__(`chat_legal_hold_hint${ending}`)}
      data-testid="legal-hold-badge"
    >
      <Icon icon={Gavel} size={12} />
      {translator.__('chat_on_legal_hold')}
    </span>
  );
}
