import { Dialog } from '@base-ui/react/dialog';
import type { ReactNode } from 'react';
import { PopupFocus } from '../fields/popup-focus';
import styles from './sheet.module.css';

/** Takes `open` and `onOpenChange`. */
export const Sheet = Dialog.Root;
export const SheetTrigger = Dialog.Trigger;
export const SheetClose = Dialog.Close;

interface SheetContentProps {
  title: string;
  children: ReactNode;
}

/** A panel that comes in from the lower edge of a phone's screen. */
export function SheetContent({ title, children }: SheetContentProps) {
  return (
    <Dialog.Portal>
      <Dialog.Backdrop className={styles.backdrop ?? ''} />
      <Dialog.Popup className={styles.panel ?? ''} finalFocus={false}>
        <PopupFocus />
        <Dialog.Title className={styles.title ?? ''}>{title}</Dialog.Title>
        {children}
      </Dialog.Popup>
    </Dialog.Portal>
  );
}
