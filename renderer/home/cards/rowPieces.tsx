import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './rows.module.css';

/** The title of a row. A click opens the row's details. */
export function RowTitleButton({ row, onDetails }: { row: { title: string }; onDetails: () => void }) {
  return (
    <button type="button" className={styles.title} data-row-menu-toggle="" onClick={onDetails}>
      {row.title}
    </button>
  );
}

export function SampleBadge({ row }: { row: { sample_data: boolean } }) {
  return row.sample_data ? <span className={styles.badge}>{translator.__('home_sample')}</span> : null;
}

export function SeeAllButton({ onClick }: { onClick: () => void }) {
  return (
    <button type="button" className={controls.link} onClick={onClick}>
      {translator.__('home_see_all')}
    </button>
  );
}

/** Shows how many of all rows are listed. Renders nothing when all rows are listed. */
export function ShowingCount({ shown, total, onSeeAll }: { shown: number; total: number; onSeeAll: () => void }) {
  if (total <= shown) return null;
  return (
    <p className={styles.showing}>
      <span>{translateFormat('home_showing', { shown, total })}</span>
      <SeeAllButton onClick={onSeeAll} />
    </p>
  );
}
