import { translator } from '../../foundation/text/translator';
import styles from './searchResults.module.css';

/** The hint to ask Ask AI the same will stand here. */
export const SearchNoMatches = () => <p className={styles.none}>{translator.__('search_no_matches')}</p>;
