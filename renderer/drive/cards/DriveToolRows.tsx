import { type ReactNode, useState } from 'react';
import { MoreRows } from '../../foundation/controls/MoreRows';

interface DriveToolRowsProps<Row> {
  rows: readonly Row[];
  /** Gives a list item with its key. */
  draw: (row: Row) => ReactNode;
  className?: string | undefined;
  label?: string;
}

/** How many rows are drawn at first, and again each time the person comes near the last. */
const PORTION = 40;

/** A list of one of the tools: a folder may hold thousands of files. */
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
