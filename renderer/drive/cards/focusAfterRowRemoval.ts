const ROW = 'li, [data-transfer-row]';

const buttonOf = (row: Element): HTMLElement | null =>
  row instanceof HTMLButtonElement ? row : row.querySelector<HTMLElement>('button');

/**
 * Moves the keyboard focus when the pressed button disappears: to the first button of its row, or of a neighbour if the
 * row was removed.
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
  // The user may have focused something else in the meantime.
  if (button.isConnected || document.activeElement !== document.body) return;
  const next = [row, neighbour].find((element) => element?.isConnected);
  if (next) buttonOf(next)?.focus();
}
