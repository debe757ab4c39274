const GAP = 8;

/** True when there is enough space for a submenu to the right or to the left of its entry. */
export function fitsBeside(toggle: Element, { offsetWidth }: HTMLElement): boolean {
  const { left, right } = toggle.getBoundingClientRect();
  return right + offsetWidth + GAP <= window.innerWidth || left - offsetWidth >= GAP;
}
