type DrawRow = (key: string) => void;

let drawRow: DrawRow | null = null;

/** For the list that shows. Gives what takes it back. */
export function answerForRows(draw: DrawRow): () => void {
  drawRow = draw;
  return () => {
    if (drawRow === draw) drawRow = null;
  };
}

/** The row of a loaded message in the open chat. Rows far from what shows aren't drawn before somebody asks for them. */
export function rowElementOf(key: string): HTMLElement | null {
  const row = document.getElementById(key);
  if (row || !drawRow) return row;
  drawRow(key);
  return document.getElementById(key);
}
