/*
 * Shows a spinner and the domain while the app returns to a company, with a status role so that
 * screen readers announce it.
 */
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import styles from './steps.module.css';

export function ResumingCompany({ domain }: { domain: string }) {
  return (
    <div className={styles.centre} role="status">
      <Spinner size={32} />
      <p>{translator.__('resuming_company')}</p>
      <span className={styles.host}>{domain}</span>
    </div>
  );
}
