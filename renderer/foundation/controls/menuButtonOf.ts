/**
 * Returns the button of the menu that contains the element, or the element itself outside menus. Menus are rendered at
 * the end of the page, so only their button shows where they belong.
 */
export function menuButtonOf(element: Element | null): Element | null {
  const menu = element?.closest('[role="menu"]');
  // The button of a submenu is itself an entry of another menu, so the search continues with that menu.
  return menu ? menuButtonOf(document.getElementById(menu.getAttribute('aria-labelledby') ?? '')) : element;
}
