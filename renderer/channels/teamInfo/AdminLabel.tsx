/*
 * Draws a small icon before a label. `text` is a translation key, not the wording that is shown.
 */
import { UserCog } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './TeamInfoPanel.module.css';

export function AdminLabel({ text }: { text: string }) {
  return (
    <span className={styles.admin}>
      <Icon icon={UserCog} size={12} />
      {translator.__(text)}
    </span>
  );
}
