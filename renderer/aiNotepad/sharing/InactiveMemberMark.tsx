import { UserX } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './ShareDialog.module.css';

/** Shown next to the name of a person who has left the company. */
export const InactiveMemberMark = () => (
  <span className={styles.inactive}>
    <Icon icon={UserX} size={14} />
    {translator.__('ai_notepad_no_longer_active')}
  </span>
);
