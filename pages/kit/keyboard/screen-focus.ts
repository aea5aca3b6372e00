import { mainContent } from './page-elements';

let last: HTMLElement | null = null;

/** Notes where on the screen the focus is; menus and dialogs stand beside it and take the focus for a while. */
export function noteScreenFocus({ target }: FocusEvent): void {
  if (target instanceof HTMLElement && mainContent()?.contains(target)) last = target;
}

/** Where the user was on the screen that is shown. */
export function lastScreenFocus(): HTMLElement | null {
  return last?.isConnected ? last : mainContent();
}
