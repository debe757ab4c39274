type ShowRow = (key: string) => void;

let showRow: ShowRow | null = null;

/** For the list that is open. Gives what takes it back. */
export function answerForRows(show: ShowRow): () => void {
  showRow = show;
  return () => {
    if (showRow === show) showRow = null;
  };
}

/**
 * The row of a loaded message in the open chat. Rows far from what shows aren't drawn: for one of those the list goes
 * there first.
 */
export function rowElementOf(key: string): HTMLElement | null {
  const row = document.getElementById(key);
  if (row || !showRow) return row;
  showRow(key);
  return document.getElementById(key);
}
