import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { rowIcon } from './rowIcons';
import styles from './rows.module.css';

interface RowLeadProps {
  name?: string | null;
  photo?: string | null;
  /** Name of the icon that is shown when `name` is missing, for example "list-check". */
  icon?: string;
}

const SIZE = 32;

/**
 * The photo or icon at the start of a row. Hidden from screen readers, because the row contains the same information.
 */
export function RowLead({ name, photo, icon = '' }: RowLeadProps) {
  return (
    <span aria-hidden="true" className={name ? undefined : styles.lead}>
      {name ? <ProfileImageContainer name={name} photo={photo} svgSize={SIZE} /> : <Icon icon={rowIcon(icon)} />}
    </span>
  );
}
