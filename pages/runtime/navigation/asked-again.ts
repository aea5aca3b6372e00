import { ChangeListeners } from '../change-listeners';

const listeners = new ChangeListeners();

/** Tells that the menu, or a link like those of the menu, was asked for the screen that is shown already. */
export const onAskedAgain = listeners.subscribe;
export const tellAskedAgain = (): void => listeners.tell();
