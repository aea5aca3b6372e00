import { Toast } from '@base-ui/react/toast';
import { useEffect } from 'react';
import { buttonClass } from '../fields/button';
import { TOAST_HOSTS, type ToastHostName, toastHostShown } from './toast';
import styles from './toast-host.module.css';

const SIGNS: Record<string, string> = { success: '✓', info: 'i', warning: '!', error: '×' };

const LABELS: Record<ToastHostName, string> = {
  page: 'Notifications',
  saving: 'Notifications of saves',
};

export interface ToastHostProps {
  name: ToastHostName;
  durationMs?: number;
}

export function ToastHost({ name, durationMs = 5_000 }: ToastHostProps) {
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

function Toasts() {
  const { toasts } = Toast.useToastManager();
  return toasts.map(toast => (
    <Toast.Root key={toast.id} toast={toast} data-toast="" className={styles.toast} swipeDirection={[]}>
      <span className={styles.sign} data-kind={toast.type} aria-hidden="true">
        {SIGNS[toast.type ?? '']}
      </span>
      <div className={styles.text}>
        <Toast.Title className={styles.sentence} />
        <Toast.Description className={styles.detail} />
      </div>
      <Toast.Action className={buttonClass('outline', 'small')} />
      <Toast.Close className={buttonClass('quiet', 'small')} aria-label="Close">
        ×
      </Toast.Close>
    </Toast.Root>
  ));
}
