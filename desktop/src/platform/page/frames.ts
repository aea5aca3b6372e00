import { STRIP_VIEW, type WindowLayout } from '../platform';
import type { HostReceiver } from './messages';

const SANDBOX = 'allow-scripts allow-same-origin allow-forms allow-modals allow-downloads';

/** The engine answers on the loopback interface; a frame reaches it only with these permissions handed on. */
const ALLOWED = [
  ...['loopback-network', 'local-network', 'local-network-access'],
  ...['clipboard-read', 'clipboard-write', 'camera', 'fullscreen'],
];

/** The frames of the strip and the tabs, each named after its view. */
export function viewFrames(): Pick<
  HostReceiver,
  'layout' | 'putFrame' | 'removeFrame' | 'focusFrame' | 'putPrintFrame' | 'removePrintFrame'
> {
  const frames = new Map<string, HTMLIFrameElement>();
  let layout: WindowLayout = { barHeight: 0, shown: '', stripVisible: true, fullScreen: false };

  const arrange = (): void => {
    document.body.style.setProperty('--bar-height', `${layout.barHeight}px`);
    document.body.classList.toggle('full-screen', layout.fullScreen);
    for (const [id, frame] of frames) {
      frame.classList.toggle('shown', id === STRIP_VIEW ? layout.stripVisible : id === layout.shown);
    }
  };

  return {
    layout: wanted => {
      layout = wanted;
      arrange();
    },
    putFrame: (id, url) => {
      const frame = document.createElement('iframe');
      frame.name = id;
      frame.src = url;
      frame.setAttribute('sandbox', SANDBOX);
      frame.allow = ALLOWED.map(permission => `${permission} *`).join('; ');
      frame.classList.add(id === STRIP_VIEW ? 'strip' : 'tab');
      const before = frames.get(id);
      const hadFocus = before !== undefined && document.activeElement === before;
      frames.set(id, frame);
      arrange();
      if (before) before.replaceWith(frame);
      else document.body.append(frame);
      if (hadFocus) frame.focus();
    },
    removeFrame: id => {
      frames.get(id)?.remove();
      frames.delete(id);
    },
    focusFrame: id => {
      const frame = frames.get(id);
      // Where a page has taken the keys by itself, this document still believes that the frame before it has them.
      if (document.activeElement === frame) frame?.blur();
      frame?.focus();
    },
    putPrintFrame: html => {
      const frame = document.createElement('iframe');
      frame.srcdoc = html;
      frame.setAttribute('sandbox', 'allow-scripts allow-modals');
      frame.classList.add('print');
      document.body.append(frame);
    },
    removePrintFrame: () => document.querySelector('iframe.print')?.remove(),
  };
}
