import type { Menu, MenuItem } from './Menu';

/**
 * Returns the items that the user sees. Omits hidden items and unnecessary separators, and makes sure that one item of
 * each radio group is checked.
 */
export function shownItems(menu: Menu): MenuItem[] {
  const shown: MenuItem[] = [];
  for (const item of menu.items) {
    if (!item.visible) continue;
    if (item.type === 'separator' && (shown.length === 0 || shown.at(-1)?.type === 'separator')) continue;
    if (item.type === 'radio') {
      const [first, ...others] = menu.radioGroup(item);
      if (first && ![first, ...others].some(({ checked }) => checked)) first.checked = true;
    }
    shown.push(item);
  }
  if (shown.at(-1)?.type === 'separator') shown.pop();
  return shown;
}
