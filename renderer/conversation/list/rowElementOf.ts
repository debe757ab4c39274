interface OpenList {
  show: (key: string) => void;
  free: () => void;
  holdStill: () => () => void;
}

let openList: OpenList | null = null;

/** For the list that is open. Gives what takes it back. */
export function answerForRows(list: OpenList): () => void {
  openList = list;
  return () => {
    if (openList === list) openList = null;
  };
}

/** To be called before the list is scrolled from outside: it would go back to the place that it holds. */
export const freeList = (): void => openList?.free();

/** While something is open beside a row: it would move with what comes in, under the pointer. Gives what ends that. */
export const holdListStill = (): (() => void) | undefined => openList?.holdStill();

/**
 * The row of a loaded message in the open chat. Rows far from what shows aren't drawn: for one of those the list goes
 * there first.
 */
export function rowElementOf(key: string): HTMLElement | null {
  const row = document.getElementById(key);
  if (row || !openList) return row;
  openList.show(key);
  return document.getElementById(key);
}
