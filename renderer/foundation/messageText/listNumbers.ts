/**
 * Returns the numbers that browsers show for the items of a list. Empty for a list with bullets. `first` is for lists
 * without a first number.
 */
export function listNumbers(list: Element, first = 1): Map<Element, number> {
  const numbers = new Map<Element, number>();
  let next = Number(list.getAttribute('start')) || first;
  for (const item of list.children) {
    if (!item.matches('ol > li')) continue;
    const number = Number(item.getAttribute('value')) || next;
    numbers.set(item, number);
    next = number + 1;
  }
  return numbers;
}

/** Adds a number or bullet at the start of a list item, on the same line as its first words. */
export function addMarker(item: Element, marker: string): void {
  const first = [...item.childNodes].find(({ textContent }) => textContent?.trim());
  if (first instanceof Text) first.data = first.data.trimStart();
  if (first instanceof Element && first.matches('p, div')) addMarker(first, marker);
  else if (first) first.before(marker);
  else item.prepend(marker);
}
