/*
 * Wraps the Base UI dialog in the kit's look and gives it its own handling of focus and of fresh
 * content. The root counts its openings and passes the count down by context; the content uses it
 * as a key, so that state inside the dialog starts over with each opening. Focus on opening and
 * closing goes through the popup-focus helpers.
 */
import { Dialog as Platform } from '@base-ui/react/dialog';
import { type ComponentProps, createContext, Fragment, use, useState } from 'react';
import { classNames } from '../theme/class-names';
import { Button } from './button';
import styles from './dialog.module.css';
import { CloseIcon } from './icons';
import { type FinalFocus, focusInPopup, type InitialFocus, PopupFocus } from './popup-focus';

/** How often the dialog around a component was opened. */
const Openings = createContext(0);

/**
 * A dialog, which takes `open` and `onOpenChange`. Its content begins anew with each opening, even while it still fades
 * out.
 */
export function Dialog(props: ComponentProps<typeof Platform.Root>) {
  const { open = false } = props;
  const [shown, setShown] = useState({ open, openings: 0 });
  // Setting state during render makes React render again at once, before the children see an old
  // count. Only opening adds to it: closed to open turns 0 into 1, closing leaves 1, and the next
  // opening makes 2. The content thus stays mounted as it was while it fades out.
  if (open !== shown.open) setShown({ open, openings: shown.openings + Number(open) });
  return (
    <Openings value={shown.openings}>
      <Platform.Root {...props} />
    </Openings>
  );
}

export const DialogClose = Platform.Close;
export const DialogDescription = Platform.Description;

interface DialogContentProps
  extends Omit<ComponentProps<typeof Platform.Popup>, 'initialFocus' | 'finalFocus'> {
  showCloseButton?: boolean;
  /** The dialog takes the right edge of the window from top to bottom. */
  atSide?: boolean;
  initialFocus?: InitialFocus | undefined;
  finalFocus?: FinalFocus | undefined;
}

/**
 * Must stand inside `Dialog`, since the key of the children comes from its count. The remaining
 * props are spread before both focus props, so a caller can't replace those by accident; the
 * platform's own return of focus is switched off and left to `PopupFocus`.
 */
export function DialogContent(props: DialogContentProps) {
  const { showCloseButton = true, atSide, initialFocus, finalFocus, className, children, ...rest } = props;
  return (
    <Platform.Portal>
      <Platform.Backdrop className={styles.backdrop ?? ''} />
      <Platform.Popup
        data-slot="dialog-content"
        className={state =>
          classNames(
            styles.popup,
            atSide && styles.side,
            typeof className === 'function' ? className(state) : className,
          )
        }
        {...rest}
        initialFocus={openedBy => focusInPopup(initialFocus, openedBy)}
        finalFocus={false}
      >
        <PopupFocus finalFocus={finalFocus} />
        <Fragment key={use(Openings)}>{children}</Fragment>
        {showCloseButton && (
          <Platform.Close
            data-slot="dialog-close"
            className={styles.close ?? ''}
            render={<Button look="quiet" size="icon" />}
          >
            <CloseIcon />
            <span className={styles.unseen}>Close</span>
          </Platform.Close>
        )}
      </Platform.Popup>
    </Platform.Portal>
  );
}

export function DialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return <div data-slot="dialog-header" className={classNames(styles.header, className)} {...rest} />;
}

/**
 * Goes through the platform's title, unlike the plain header and footer, because that is what
 * gives the dialog its accessible name.
 */
export function DialogTitle({ className, ...rest }: ComponentProps<'h2'>) {
  return <Platform.Title className={classNames(styles.title, className)} {...rest} />;
}

export function DialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return <div data-slot="dialog-footer" className={classNames(styles.footer, className)} {...rest} />;
}
