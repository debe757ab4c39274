/*
 * Shows a table from an answer, with limits on its rows and columns. Each column is first reduced
 * to a header and a key, and each cell is then looked up by position or by key, depending on the
 * shape of its row. Values that don't fit give empty cells instead of errors.
 */
import { clamp } from '../../../../common/clamp';
import { isPayload } from '../../../server/chatAdapters/valueRules';
import { FindHighlightedText } from '../../answer/markdown/FindHighlightedText';
import styles from '../blocks.module.css';
import { asList, asText } from '../blockValues';
import type { BlockProps } from '../GenerativeUiBlock';

const USUAL_ROWS = 50;
/** Maximum size of a displayed table. A larger one would slow down the page. */
const MOST_ROWS = 500;
const MOST_COLUMNS = 50;

/**
 * Skips only undefined and null. An empty string counts as given, so an empty label hides the
 * header without falling back to the key.
 */
const firstGiven = (...values: unknown[]) => asText(values.find((value) => value !== undefined && value !== null));

/**
 * A plain value is both header and key. An object with only a name uses it for both, too.
 */
function toColumn(column: unknown) {
  if (!isPayload(column)) return { header: asText(column), key: asText(column) };
  const { label, key, name } = column;
  return { header: firstGiven(label, key, name), key: firstGiven(key, label, name) };
}

/**
 * Only own properties count. A key such as "constructor" would otherwise find an inherited
 * function.
 */
function cellOf(row: unknown, key: string, place: number): string {
  if (Array.isArray(row)) return asText(row[place]);
  return isPayload(row) && Object.hasOwn(row, key) ? asText(row[key]) : '';
}

export function BlockTable({ component }: BlockProps) {
  const { columns: given, rows, max_rows: most, caption } = component;
  // Cells are created per column, so surplus entries in a row are not shown.
  const columns = asList(given).slice(0, MOST_COLUMNS).map(toColumn);
  // Without a numeric `max_rows`, 50 rows are shown.
  const rowCount = typeof most === 'number' ? clamp(most, 0, MOST_ROWS) : USUAL_ROWS;
  return (
    <div className={styles.scroll}>
      <table className={styles.table}>
        {asText(caption) && (
          <caption dir="auto">
            <FindHighlightedText text={asText(caption)} />
          </caption>
        )}
        <thead>
          <tr>
            {columns.map(({ header }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: columns never change their order
              <th key={index} scope="col">
                <FindHighlightedText text={header} />
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {asList(rows)
            .slice(0, rowCount)
            .map((row, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: rows never change their order
              <tr key={place}>
                {columns.map(({ key }, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: columns never change their order
                  <td key={index}>
                    <FindHighlightedText text={cellOf(row, key, index)} />
                  </td>
                ))}
              </tr>
            ))}
        </tbody>
      </table>
    </div>
  );
}
