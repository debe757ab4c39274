/*
 * Draws a transfer's progress as a bar with a readable percentage.
 */
import type { TransferRow } from '../../../common/driveHostRecords';
import styles from './transfers.module.css';

type Loaded = Pick<TransferRow, 'name' | 'loaded' | 'size'>;

/**
 * Rounds down, so 199 of 200 gives 99. A size of 0 counts as 1 to avoid dividing by zero.
 */
export const loadedPercent = ({ loaded, size }: Pick<Loaded, 'loaded' | 'size'>): number =>
  Math.min(Math.floor((loaded / Math.max(size, 1)) * 100), 100);

export function TransferProgress({ row }: { row: Loaded }) {
  const { name, loaded, size } = row;
  return (
    <progress
      className={styles.progress}
      max={Math.max(size, 1)}
      value={loaded}
      aria-label={name}
      aria-valuetext={`${loadedPercent(row)}%`}
    />
  );
}
