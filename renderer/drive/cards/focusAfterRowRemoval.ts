const ROW = 'li, [data-transfer-row]';

const buttonOf = (row: Element): HTMLElement | null =>
  row instanceof HTMLButtonElement ? row : row.querySelector<HTMLElement>('button');

/** Gives the focus to its row's first button, or to a neighbour's, once the pressed button has gone. */
export async function focusAfterRowRemoval(button: HTMLElement, result: Promise<void> | void): Promise<void> {
  const row = button.closest(ROW);
  const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
  try {
    await result;
  } catch {
    return;
  }
  await new Promise(requestAnimationFrame);
  // Whoever has gone on to something else stays there.
  if (button.isConnected || document.activeElement !== document.body) return;
  const next = [row, neighbour].find((element) => element?.isConnected);
  if (next) buttonOf(next)?.focus();
}
