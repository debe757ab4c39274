import type { MouseEvent } from 'react';

/**
 * A click on the description of a choice also selects it. Otherwise, a channel or recording could stay public by mistake.
 * Ignores clicks that select text, and the second click of a double click, because the first one may have opened the
 * dialog.
 */
export function chooseByDescription({ target, currentTarget, detail }: MouseEvent<HTMLElement>): void {
  const isDescription = (target as Element).closest('.mantine-Radio-description');
  const isSelectingText = getSelection()?.type === 'Range';
  if (isDescription && detail < 2 && !isSelectingText) currentTarget.querySelector('input')?.click();
}
