/*
 * Shows the toasts of one named place on the page. `ToastHost` binds the shared manager of that
 * name to a provider and, once mounted, lets the work that waited in toast.ts run. `Toasts` then
 * reads the list from that provider and draws each toast with its sign, sentence, action and close
 * button. The mouse and key handlers keep a toast from disturbing the field that the user is
 * working in.
 */
import { Toast } from '@base-ui/react/toast';
import { type KeyboardEvent, type MouseEvent, useEffect } from 'react';
import { useTouchMode, withoutKeys } from '~/runtime/appearance/input-mode';
import { buttonClass } from '../fields/button';
import { wholeParts } from '../theme/whole-parts';
import { TOAST_HOSTS, type ToastHostName, toastHostShown } from './toast';
import styles from './toast-host.module.css';

/**
 * A kind without an entry, such as `loading`, gets an empty sign.
 */
const SIGNS: Record<string, string> = { success: '✓', info: 'i', warning: '!', error: '×' };

const LABELS: Record<ToastHostName, string> = {
  page: 'Notifications',
  saving: 'Notifications of saves',
};

export interface ToastHostProps {
  name: ToastHostName;
  /**
   * This holds for toasts that bring no duration of their own.
   */
  durationMs?: number;
}

export function ToastHost({ name, durationMs = 5_000 }: ToastHostProps) {
  // React runs the effects of children before those of their parent, so the provider is already
  // set up when the waiting toasts are added. Toasts told before this moment wait in a queue, and
  // later ones go straight to the manager.
  useEffect(() => toastHostShown(name), [name]);
  return (
    <Toast.Provider toastManager={TOAST_HOSTS[name]} timeout={durationMs}>
      <Toast.Portal>
        <Toast.Viewport aria-label={LABELS[name]} className={styles.viewport} data-host={name}>
          <Toasts />
        </Toast.Viewport>
      </Toast.Portal>
    </Toast.Provider>
  );
}

/** Keeps the focus where it is: whoever clicks goes on in his field. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/** Escape closes only the toast: the field that gets the focus back keeps it, and no screen goes back. */
const closeAlone = (event: KeyboardEvent) => {
  // Only the way up to the window is cut: the toast still handles the key itself and closes. Other
  // keys travel on.
  if (event.key === 'Escape') event.stopPropagation();
};

/** A document's number, such as F-26, isn't torn where the line ends. */
const DOCUMENT_NUMBER = /(?<=^|\s)([\w/]{1,8}-\d{1,8})(?=\s|$)/;

/**
 * This is a component of its own because `useToastManager` needs the provider above it. Key names
 * are taken out of a sentence in touch mode before its number is kept whole. A title that isn't a
 * string is drawn as it came.
 */
function Toasts() {
  const { toasts } = Toast.useToastManager();
  const touch = useTouchMode();
  const sentence = (text: string) => wholeParts(touch ? withoutKeys(text) : text, DOCUMENT_NUMBER);
  return toasts.map(toast => (
    <Toast.Root
      key={toast.id}
      toast={toast}
      data-toast=""
      className={styles.toast}
      swipeDirection={[]}
      onKeyDown={closeAlone}
    >
      <span className={styles.sign} data-kind={toast.type} aria-hidden="true">
        {SIGNS[toast.type ?? '']}
      </span>
      <div className={styles.text}>
        <Toast.Title className={styles.sentence}>
          {typeof toast.title === 'string' ? sentence(toast.title) : toast.title}
        </Toast.Title>
        <Toast.Description className={styles.detail} />
      </div>
      <Toast.Action className={buttonClass('outline', 'small')} onMouseDown={keepFocus} />
      <Toast.Close className={buttonClass('quiet', 'small')} aria-label="Close" onMouseDown={keepFocus}>
        ×
      </Toast.Close>
    </Toast.Root>
  ));
}
