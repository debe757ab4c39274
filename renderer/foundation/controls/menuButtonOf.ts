/** Menus are drawn beside all else: what is in one belongs to where its button stands. Gives anything else itself. */
export function menuButtonOf(element: Element | null): Element | null {
  const menu = element?.closest('[role="menu"]');
  // A submenu's button is an entry of another menu.
  return menu ? menuButtonOf(document.getElementById(menu.getAttribute('aria-labelledby') ?? '')) : element;
}
