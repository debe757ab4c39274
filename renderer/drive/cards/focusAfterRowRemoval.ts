const ROW = 'li, [data-transfer-row]';

const buttonOf = (row: Element): HTMLElement | null =>
  row instanceof HTMLButtonElement ? row : row.querySelector<HTMLElement>('button');

/**
 * Moves the keyboard focus when the clicked button disappears. The focus goes to the first button of the same row, or
 * of a neighbouring row if the whole row was removed.
 */
export async function focusAfterRowRemoval(button: HTMLElement, result: Promise<void> | void): Promise<void> {
  const row = button.closest(ROW);
  const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
  try {
    await result;
  } catch {
    return;
  }
  await new Promise(requestAnimationFrame);
  // If the user has already focused another element, that element keeps the focus.
  if (button.isConnected || document.activeElement !== document.body) return;
  const next = [row, neighbour].find((element) => element?.isConnected);
  if (next) buttonOf(next)?.focus();
}
