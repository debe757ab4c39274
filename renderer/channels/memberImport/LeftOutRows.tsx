import { fillTemplate } from '../../foundation/text/fillTemplate';
import styles from './MemberImport.module.css';

const MOST_OPEN = 5;

interface LeftOutRowsProps {
  /** A text key with the count. */
  title: string;
  rows: readonly { key: number; text: string; reason: string }[];
  isClosed?: boolean;
}

/** What of a list can't be used, and why. A long one is folded. */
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
