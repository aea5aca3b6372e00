import { Dialog } from '@base-ui/react/dialog';
import type { ReactNode } from 'react';
import { classNames } from '../theme/class-names';
import styles from './sheet.module.css';

/** Takes `open` and `onOpenChange`. */
export const Sheet = Dialog.Root;
export const SheetTrigger = Dialog.Trigger;
export const SheetClose = Dialog.Close;

interface SheetContentProps {
  title: string;
  side?: 'bottom' | 'left';
  children: ReactNode;
}

/** A panel that comes in from an edge of a phone's screen. */
export function SheetContent({ title, side = 'bottom', children }: SheetContentProps) {
  return (
    <Dialog.Portal>
      <Dialog.Backdrop className={styles.backdrop ?? ''} />
      <Dialog.Popup className={classNames(styles.panel, styles[side])}>
        <Dialog.Title className={styles.title ?? ''}>{title}</Dialog.Title>
        {children}
      </Dialog.Popup>
    </Dialog.Portal>
  );
}
