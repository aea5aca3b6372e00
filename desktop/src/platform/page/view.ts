import { openBridge } from './bridge';
import { watchKeys } from './keys';
import { hideLinkAddresses } from './link-addresses';
import type { ViewMessage, ViewReceiver, ViewSettings } from './messages';
import { catchOpenings } from './openings';
import { keepFocus, pointerWatch, reportFocus } from './presence';
import { offerReceiver, takeBinding } from './receiver';
import { separateHistory } from './tab-history';
import { separateSessionStorage } from './tab-storage';
import { tabVisibility } from './visibility';

/** Runs in each frame of a view before the scripts of its page. */
export function start(settings: ViewSettings): void {
  const post = takeBinding<ViewMessage>(settings.binding);
  watchKeys(settings.keys, id => post({ kind: 'key', id }));
  const isOwnFrame = window.parent === window.top && window !== window.top;
  if (!isOwnFrame || location.origin !== settings.pageOrigin) return;

  separateSessionStorage(settings.viewId);
  separateHistory();
  catchOpenings(url => post({ kind: 'open', url }));
  hideLinkAddresses();
  reportFocus(post);
  keepFocus();
  // The desktop process asks before unsaved work is lost; a page may not hold up its window.
  BeforeUnloadEvent.prototype.preventDefault = () => undefined;
  Object.defineProperty(BeforeUnloadEvent.prototype, 'returnValue', { set: () => undefined });

  const receiver: ViewReceiver = {
    ...openBridge(settings.bridge, post),
    show: tabVisibility(),
    watchPointer: pointerWatch(post),
    go: step => history.go(step),
  };
  offerReceiver(receiver);
}
