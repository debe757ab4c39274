import { UserCog } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './AdminLabel.module.css';

/** Says what a member of a room is in charge of; takes the key of the words. */
export const AdminLabel = ({ text }: { text: string }) => (
  <span className={styles.label}>
    <Icon icon={UserCog} size={12} />
    {translator.__(text)}
  </span>
);
