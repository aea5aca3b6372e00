import { Toast } from '@base-ui/react/toast';
import type { ReactNode } from 'react';

type ToastKind = 'success' | 'info' | 'warning' | 'error' | 'loading';

interface ToastOptions {
  /** The toast takes the place of an earlier one with the same id. */
  id?: string;
  /** How long the toast stays; 0 keeps it until it is closed. */
  durationMs?: number;
  /** A quieter second line. */
  detail?: string;
  action?: { label: string; run: () => void };
  /** Where the toast stands: above the buttons of an entry screen, for what a saved bill has to say. */
  host?: ToastHostName;
}

export type ToastHostName = 'page' | 'saving';

export const TOAST_HOSTS = { page: Toast.createToastManager(), saving: Toast.createToastManager() };

/** What each host is to do once it is shown: the hosts come after the first frame. */
const waiting: Record<ToastHostName, (() => void)[] | null> = { page: [], saving: [] };

export function toastHostShown(name: ToastHostName): void {
  const work = waiting[name] ?? [];
  waiting[name] = null;
  for (const run of work) run();
}

function whenShown(name: ToastHostName, run: () => void): void {
  const work = waiting[name];
  if (work) work.push(run);
  else run();
}

/** A sentence that comes and goes at the edge of the window and takes no focus. */
export const toast = {
  success: show('success'),
  info: show('info'),
  warning: show('warning'),
  error: show('error'),
  loading: show('loading'),
  close(id: string): void {
    whenShown('page', () => TOAST_HOSTS.page.close(id));
    whenShown('saving', () => TOAST_HOSTS.saving.close(id));
  },
};

let toasts = 0;

function show(kind: ToastKind) {
  return (
    sentence: ReactNode,
    { id = `toast-${++toasts}`, durationMs, detail, action, host = 'page' }: ToastOptions = {},
  ): string => {
    const act = () => {
      // The toast closes first, since the focus then goes back to where it was, and the action may lead it elsewhere.
      TOAST_HOSTS[host].close(id);
      action?.run();
    };
    const options = {
      id,
      title: sentence,
      description: detail,
      type: kind,
      priority: kind === 'error' || kind === 'warning' ? 'high' : 'low',
      // The time and the action are given even where there are none: a toast in another's place would take over those
      // of that one.
      timeout: durationMs,
      actionProps: action && { children: action.label, onClick: act },
    } as const;
    whenShown(host, () => TOAST_HOSTS[host].add(options));
    return id;
  };
}
