/*
 * Shows a spinner beside a translated status message; the text prop is a translation key, not
 * display text.
 */
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import styles from './askAiLists.module.css';

export const LoadingMessage = ({ text = 'ask_ai_loading' }: { text?: string }) => (
  <p role="status" className={styles.note}>
    <Spinner size={14} />
    {translator.__(text)}
  </p>
);
