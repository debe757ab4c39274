import controls from '../../foundation/controls/controls.module.css';
import { translator } from '../../foundation/text/translator';
import styles from './searchResults.module.css';

interface SearchSectionLabelProps {
  /** A text key. */
  label: string;
  count?: number;
}

export function SearchSectionLabel({ label, count }: SearchSectionLabelProps) {
  return <h3 className={styles.label}>{`${translator.__(label)}${count === undefined ? '' : ` (${count})`}`}</h3>;
}

interface SearchShowMoreButtonProps {
  disabled?: boolean;
  onClick: () => void;
}

export function SearchShowMoreButton({ disabled = false, onClick }: SearchShowMoreButtonProps) {
  return (
    <button type="button" className={`${controls.link} ${styles.more}`} disabled={disabled} onClick={onClick}>
      {translator.__('search_show_more')}
    </button>
  );
}
