import { type ReactNode, useState } from 'react';
import { MoreRows } from '../../foundation/controls/MoreRows';

interface DriveToolRowsProps<Row> {
  rows: readonly Row[];
  /** Returns the `<li>` element of a row, with a `key` for React. */
  draw: (row: Row) => ReactNode;
  className?: string | undefined;
  label?: string;
}

/** Number of rows that are rendered at first. The same number is added whenever the user scrolls near the end. */
const PORTION = 40;

/** A list that renders its rows in portions, because a folder may contain thousands of files. */
export function DriveToolRows<Row>({ rows, draw, className, label }: DriveToolRowsProps<Row>) {
  const [shownCount, setShownCount] = useState(PORTION);
  return (
    <>
      <ul className={className} aria-label={label}>
        {rows.slice(0, shownCount).map(draw)}
      </ul>
      {rows.length > shownCount && <MoreRows key={shownCount} onNear={() => setShownCount(shownCount + PORTION)} />}
    </>
  );
}
