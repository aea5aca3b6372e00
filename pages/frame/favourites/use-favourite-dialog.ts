import { LaterPart, useLaterPart } from '~/runtime/later-part';

const dialog = new LaterPart(async () => (await import('./favourite-dialog')).FavouriteDialog);

/** Home and the frame of every other screen open the same dialog, which neither waits for. */
export function useFavouriteDialog() {
  return useLaterPart(dialog);
}
