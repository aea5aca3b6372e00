import { noAnswerSentence } from '~/runtime/books/no-answer';
import { tabsBridge } from '~/runtime/host/bridges';

/**
 * Says that a screen's code didn't come. The browser doesn't ask again for the parts that did come, until the page is
 * loaded anew.
 */
export class ScreenNotLoaded extends Error {
  override readonly name = 'ScreenNotLoaded';
}

export async function loadScreen<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load();
  } catch {
    // What can't be reached depends on where the pages come from: the desktop's come from the desktop process, all
    // others over the network.
    const session = tabsBridge() ? { mode: 'managed_primary' as const } : null;
    const isServed = await arePagesServed();
    throw new ScreenNotLoaded(
      isServed ? 'This screen could not be loaded. Try again.' : noAnswerSentence(session),
    );
  }
}

/** Loads the page anew, unless the browser would then show an empty one. */
export async function reloadPage(): Promise<void> {
  if (await arePagesServed()) location.reload();
}

function arePagesServed(): Promise<boolean> {
  return fetch(location.href, { method: 'HEAD', cache: 'no-store' }).then(
    () => true,
    () => false,
  );
}
