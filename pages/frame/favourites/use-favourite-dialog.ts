import { LaterPart, useLaterPart } from '~/runtime/later-part';

const dialog = new LaterPart(async () => (await import('./favourite-dialog')).FavouriteDialog);

/**
 * The dialog for favourites, which Home and the frame of every other screen open. Its code is loaded later than theirs.
 */
export function useFavouriteDialog() {
  return useLaterPart(dialog);
}
