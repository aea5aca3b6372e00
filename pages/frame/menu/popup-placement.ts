// Menus hang from the bar and stay inside the window.

const OVERLAP_PX = 4;

export function placeMenu(menu: HTMLElement, button: Element): void {
  const { bottom, left } = button.getBoundingClientRect();
  menu.style.top = `${bottom}px`;
  menu.style.left = `${insideWindow(left, menu)}px`;
}

/** Places an entry's own menu with its first row beside the entry, as far as the window's lower edge allows. */
export function placeSubmenu(submenu: HTMLElement, entry: Element): void {
  const { top, right } = entry.getBoundingClientRect();
  const firstRow = submenu.querySelector('[role=menuitem]');
  const above = firstRow ? firstRow.getBoundingClientRect().top - submenu.getBoundingClientRect().top : 0;
  const lowest = window.innerHeight - submenu.offsetHeight;
  submenu.style.top = `${Math.max(0, Math.min(top - above, lowest))}px`;
  submenu.style.left = `${insideWindow(right - OVERLAP_PX, submenu)}px`;
}

function insideWindow(left: number, { offsetWidth }: HTMLElement): number {
  return Math.max(0, Math.min(left, window.innerWidth - offsetWidth));
}
