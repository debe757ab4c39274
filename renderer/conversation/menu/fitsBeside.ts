const GAP = 8;

/** Whether a submenu has room to the right or to the left of its toggle. */
export function fitsBeside(toggle: Element, { offsetWidth }: HTMLElement): boolean {
  const { left, right } = toggle.getBoundingClientRect();
  return right + offsetWidth + GAP <= window.innerWidth || left - offsetWidth >= GAP;
}
