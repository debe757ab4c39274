import { ChevronDown, ChevronUp } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import styles from './MessageList.module.css';
import type { RowProps } from './rowProps';

interface MemberUpdatesFoldProps {
  label: string;
  isOpen: boolean;
  onToggle: () => void;
  rowProps: RowProps;
}

/** Shows several notices about members who joined or left as one line. A click on the line shows each notice. */
export function MemberUpdatesFold({ label, isOpen, onToggle, rowProps }: MemberUpdatesFoldProps) {
  return (
    <div className={`system-msg ${styles.notice}`} {...rowProps}>
      <button type="button" data-row-menu-toggle aria-expanded={isOpen} tabIndex={-1} onClick={onToggle}>
        {label}
        <Icon icon={isOpen ? ChevronUp : ChevronDown} size={14} />
      </button>
    </div>
  );
}
