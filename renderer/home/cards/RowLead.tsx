import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { rowIcon } from './rowIcons';
import styles from './rows.module.css';

interface RowLeadProps {
  /** The person whose picture it is. */
  name?: string | null;
  photo?: string | null;
  /** Without a name: the icon's name, as `rowIconClass` gives it. */
  icon?: string;
}

const SIZE = 32;

/** The small picture at the start of a row. What it shows the row also says. */
export function RowLead({ name, photo, icon = '' }: RowLeadProps) {
  return (
    <span aria-hidden="true" className={name ? undefined : styles.lead}>
      {name ? <ProfileImageContainer name={name} photo={photo} svgSize={SIZE} /> : <Icon icon={rowIcon(icon)} />}
    </span>
  );
}
