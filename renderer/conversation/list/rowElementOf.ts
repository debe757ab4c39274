interface OpenList {
  show: (key: string) => void;
  free: () => void;
  holdStill: () => () => void;
}

let openList: OpenList | null = null;

/** Registers the open message list, so that other code can scroll it. Returns a function that unregisters it. */
export function registerList(list: OpenList): () => void {
  openList = list;
  return () => {
    if (openList === list) openList = null;
  };
}

/** Call this before other code scrolls the list. Otherwise, the list scrolls back to its previous position. */
export const freeList = (): void => openList?.free();

/** Scrolls at once to a loaded message of the open chat, and keeps it in place when others change their height. */
export const scrollToRow = (key: string): void => openList?.show(key);

/**
 * Prevents new messages from scrolling the list while the menu or the reaction picker of a row is open. Returns a
 * function that ends this.
 */
export const holdListStill = (): (() => void) | undefined => openList?.holdStill();

/**
 * Returns the row of a loaded message in the open chat. Rows far out of view aren't drawn, so the list scrolls to them
 * first.
 */
export function rowElementOf(key: string): HTMLElement | null {
  const row = document.getElementById(key);
  if (row || !openList) return row;
  openList.show(key);
  return document.getElementById(key);
}
