import { fillTemplate } from '../../foundation/text/fillTemplate';
import styles from './MemberImport.module.css';

const MOST_OPEN = 5;

interface LeftOutRowsProps {
  /** Translation key of the heading, for example of "Not found (3)". */
  title: string;
  rows: readonly { key: number; text: string; reason: string }[];
  isClosed?: boolean;
}

/**
 * Lists the people or settings of an imported list that can't be used, each with the reason. Collapsed if there are
 * many.
 */
export function LeftOutRows({ title, rows, isClosed = false }: LeftOutRowsProps) {
  if (rows.length === 0) return null;
  return (
    <details open={!isClosed && rows.length <= MOST_OPEN}>
      <summary>{fillTemplate(title, { count: rows.length })}</summary>
      <ul className={styles.rows}>
        {rows.map(({ key, text, reason }) => (
          <li key={key} dir="auto">
            {text}
            {reason && <small className={styles.says}>{reason}</small>}
          </li>
        ))}
      </ul>
    </details>
  );
}
