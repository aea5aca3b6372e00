import { ask, isDialogOpen } from './dialogs';
import { viewFrames } from './frames';
import { watchKeys } from './keys';
import type { HostMessage, HostReceiver, HostSettings } from './messages';
import { reportFocus } from './presence';
import { offerReceiver, takeBinding } from './receiver';

/** Runs in the window's own page, which holds the views and nothing of the product. */
export function start(settings: HostSettings): void {
  const post = takeBinding<HostMessage>(settings.binding);
  watchKeys(settings.keys, id => {
    if (!isDialogOpen()) post({ kind: 'key', id });
  });
  reportFocus(post);
  window.addEventListener('resize', () => post({ kind: 'resized' }));
  // Closing the window is a question to the desktop process, which is told of every objection.
  window.addEventListener('beforeunload', event => event.preventDefault());

  const receiver: HostReceiver = {
    ...viewFrames(),
    ask,
    setTitle: title => {
      document.title = title;
    },
    setColours: colours => {
      for (const [name, colour] of Object.entries(colours)) document.body.style.setProperty(name, colour);
    },
    hasFocus: () => document.hasFocus(),
    download: (name, type) => {
      const link = document.createElement('a');
      link.href = URL.createObjectURL(new Blob([], { type }));
      link.download = name;
      link.click();
    },
    notify: (title, body) =>
      new Promise(resolve => {
        const notification = new Notification(title, { body });
        notification.onclick = () => resolve(true);
        notification.onclose = () => resolve(false);
        notification.onerror = () => resolve(false);
      }),
  };
  offerReceiver(receiver);
}
