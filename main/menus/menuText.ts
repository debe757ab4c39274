import type { MenuItemConstructorOptions } from 'electron';

/** `limit` counts code points instead of UTF-16 units, so that no surrogate pair is cut in half. */
export function shortenMenuText(text: string, limit: number): string {
  const characters = [...text];
  return characters.length > limit ? `${characters.slice(0, limit - 1).join('')}…` : text;
}

const isSeparator = (item?: MenuItemConstructorOptions) => item?.type === 'separator';

/** Removes separators at the start and the end of a menu, and all but one of several in a row. */
export function tidySeparators(template: readonly MenuItemConstructorOptions[]): MenuItemConstructorOptions[] {
  const kept = template.filter((item, place) => !isSeparator(item) || (place > 0 && !isSeparator(template[place - 1])));
  const start = kept.findIndex((item) => !isSeparator(item));
  const end = kept.findLastIndex((item) => !isSeparator(item));
  return start < 0 ? [] : kept.slice(start, end + 1);
}
