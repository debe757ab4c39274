import controls from '../../foundation/controls/controls.module.css';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './PeoplePicker.module.css';
import { namesIn } from './severalNames';

interface SeveralNamesHintProps {
  text: string;
  onFindAll: (text: string) => void;
}

/** Offers to search for all names together when the text looks like a list of names. */
export function SeveralNamesHint({ text, onFindAll }: SeveralNamesHintProps) {
  const count = namesIn(text).length;
  if (count < 2) return null;
  // One entry per line, as in the copied list. In a single line, the heading "Name" would hide all names after it.
  const findAll = () => onFindAll(text.replace(/;\s*/g, '\n'));
  return (
    <p className={styles.hint} role="status">
      {translator.__('chat_import_several_names')}{' '}
      <button type="button" className={controls.link} onClick={findAll}>
        {fillTemplate('chat_import_find_all', { count })}
      </button>
    </p>
  );
}
