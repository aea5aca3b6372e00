import { ChangeListeners } from '../change-listeners';

const listeners = new ChangeListeners();
const nextListeners = new ChangeListeners();

/** Tells that the menu, or a link like those of the menu, was asked for the screen that is shown already. */
export const onAskedAgain = listeners.subscribe;
export const tellAskedAgain = (): void => listeners.tell();

/**
 * Tells at once that this was the very address that is open, where the router finds nothing to do: whoever has typed
 * there means the next entry.
 */
export const onNextAsked = nextListeners.subscribe;
export const tellNextAsked = (): void => nextListeners.tell();
