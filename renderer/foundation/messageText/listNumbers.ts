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
